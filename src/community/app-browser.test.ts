import { beforeEach, expect, test, vi } from "vitest";
import { communityReturnUrl } from "./page-address";

const bridge = vi.hoisted(() => {
  const handlers = new Map<string, (event: { url: string }) => void>();
  const listen = async (name: string, handler: (event: { url: string }) => void) => {
    handlers.set(name, handler);
    return { remove: async () => void handlers.delete(name) };
  };
  return { handlers, listen, open: vi.fn(async () => undefined), close: vi.fn(async () => undefined) };
});
vi.mock("../platform/phone-bridge", () => ({
  loadAppBrowser: async () => ({
    App: { addListener: bridge.listen },
    Browser: { addListener: bridge.listen, open: bridge.open, close: bridge.close },
  }),
}));
const { openCommunityBrowser } = await import("./app-browser");
const page = "https://game.example/community/#view=board";

beforeEach(() => {
  vi.stubEnv("VITE_SITE_ORIGIN", "https://game.example");
  vi.clearAllMocks();
  bridge.handlers.clear();
});

test("the online page opens over the app, and its return link and the closed browser end it once", async () => {
  const close = vi.fn();
  await openCommunityBrowser(page, close);
  expect(bridge.open).toHaveBeenCalledWith({ url: page, toolbarColor: "#141a19", presentationStyle: "fullscreen" });
  const { handlers } = bridge;
  const [opened, finished] = [handlers.get("appUrlOpen"), handlers.get("browserFinished")];
  opened?.({ url: `${communityReturnUrl}?x` });
  opened?.({ url: communityReturnUrl.toUpperCase() });
  expect(bridge.close).not.toHaveBeenCalled();
  opened?.({ url: communityReturnUrl });
  finished?.({ url: "" });
  await vi.waitFor(() => expect(handlers.size).toBe(0));
  expect([bridge.close.mock.calls.length, close.mock.calls.length]).toEqual([1, 1]);
});

test("no other address opens, and a browser that fails says so without closing the panel", async () => {
  const close = vi.fn();
  for (const address of ["https://game.example/community", "https://other.example/community/", "/community/", "x"]) {
    await expect(openCommunityBrowser(address, close)).rejects.toThrow("Invalid community address");
  }
  expect(bridge.open).not.toHaveBeenCalled();
  bridge.open.mockRejectedValueOnce(new Error("no browser"));
  await expect(openCommunityBrowser(page, close)).rejects.toThrow("no browser");
  expect([bridge.handlers.size, close.mock.calls.length]).toEqual([0, 0]);
});
