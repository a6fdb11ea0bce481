import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import compression from "compression";
import express from "express";
import { defineConfig, type Plugin } from "vite";

const inProject = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The minifier drops the notices from the libraries' code. */
const licenses = "licenses.txt";

/** Every page is an entry; the fixture pages only of a test build. */
function entryPages(withFixtures: boolean): string[] {
  return readdirSync(inProject("pages"), { recursive: true, encoding: "utf8" })
    .filter((path) => path.endsWith(".html") && (withFixtures || !/^fixtures[\\/]/.test(path)))
    .map((path) => join(inProject("pages"), path));
}

const hasBase = (page: string) => readFileSync(inProject(`pages/${page}`), "utf8").includes("<base ");

/** The download page offers the Android app only when its package lies among the site's files. */
const androidSection: Plugin = {
  name: "android-section",
  transformIndexHtml(page) {
    const hasPackage = existsSync(inProject("public/download/Wrackfen-Hyperlash-0.18.8.apk"));
    return page.replace(
      /<!-- with the package -->([\s\S]*)<!-- without it -->([\s\S]*)<!-- in both cases -->/,
      hasPackage ? "$1" : '</div><div class="actions">$2',
    );
  },
};

/** A browser keeps what has a hash in its name. Set as a header, the promise would also cover a missing file. */
const lastingAssets: Plugin = {
  name: "lasting-assets",
  configurePreviewServer({ config, middlewares }) {
    const folder = resolve(config.root, config.build.outDir, "assets");
    middlewares.use(
      `${config.base}assets`,
      express().use(compression(), express.static(folder, { immutable: true, maxAge: "1y" })),
    );
  },
};

export default defineConfig(({ mode, isSsrBuild }) => ({
  root: inProject("pages"),
  base: "./", // the game plays from any folder of a site
  experimental: {
    // A page's `<base>` leads to the site's folder, and the build's files are found from there, too.
    renderBuiltUrl: (file, { hostId, hostType }) => (hostType === "html" && hasBase(hostId) ? `./${file}` : undefined),
  },
  envDir: inProject("."),
  publicDir: inProject("public"),
  cacheDir: inProject("node_modules/.vite"),
  appType: "mpa", // a missing asset is a 404, not the game's page
  plugins: [androidSection, lastingAssets],
  resolve: { alias: { "/src": inProject("src") } },
  server: { host: "127.0.0.1" },
  preview: { host: "127.0.0.1" },
  build: {
    outDir: inProject(mode === "test" ? "dist-test" : "dist"),
    emptyOutDir: true,
    copyPublicDir: !isSsrBuild, // the server needs none of the assets
    minify: mode !== "test", // readable stacks
    modulePreload: false, // Safari never asks again for code whose preload failed, not even after a reload
    cssMinify: true, // also lowers the style sheets' nested rules for older browsers
    license: !isSsrBuild && { fileName: licenses }, // the server's code bundles no library
    reportCompressedSize: false,
    chunkSizeWarningLimit: 4000, // kB
    rolldownOptions: {
      input: entryPages(mode === "test"),
      output: { postBanner: isSsrBuild ? "" : `/* The libraries' licences: ../${licenses} */` },
    },
  },
}));
