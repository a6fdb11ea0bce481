import { generateKeyPairSync, sign } from "node:crypto";
import { mkdtempSync, rmSync, unwatchFile, writeFileSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { connect } from "node:tls";
import { afterEach, expect, test, vi } from "vitest";
import { createSecureServer } from "./secure-server";

/** A part of a certificate: its type, its length in the form that fits up to 255 bytes, its content. */
function part(type: number, ...content: Uint8Array[]): Buffer {
  const bytes = Buffer.concat(content);
  return Buffer.concat([Buffer.from([type, 0x81, bytes.length]), bytes]);
}

/** A new key, and the certificate that it signs for itself: a serial number and nobody's name. */
function makePair(serial: number): { certificate: string; key: string } {
  const { publicKey, privateKey } = generateKeyPairSync("ed25519");
  const [list, integer, bits, time] = [0x30, 0x02, 0x03, 0x17];
  const ed25519 = part(list, Buffer.from("06032b6570", "hex"));
  const [nobody, day] = [part(list), part(time, Buffer.from("260101000000Z"))];
  const owner = [nobody, part(list, day, day), nobody, publicKey.export({ type: "spki", format: "der" })];
  const signed = part(list, part(integer, Buffer.from([serial])), ed25519, ...owner);
  const certificate = part(list, signed, ed25519, part(bits, Buffer.from([0]), sign(null, signed, privateKey)));
  return {
    certificate: `-----BEGIN CERTIFICATE-----\n${certificate.toString("base64")}\n-----END CERTIFICATE-----`,
    key: String(privateKey.export({ type: "pkcs8", format: "pem" })),
  };
}

const folder = mkdtempSync(join(tmpdir(), "certificate-"));
const [certificateFile, keyFile] = [join(folder, "certificate"), join(folder, "key")];

afterEach(() => {
  for (const file of [certificateFile, keyFile]) unwatchFile(file);
  rmSync(folder, { recursive: true });
  vi.restoreAllMocks();
});

/** The serial number of the certificate that a new visitor is shown. */
function servedSerial(port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const visitor = connect({ port, host: "127.0.0.1", rejectUnauthorized: false }, () => {
      resolve(Number(visitor.getPeerCertificate().serialNumber));
      visitor.destroy();
    });
    visitor.on("error", reject);
  });
}

test("a renewed certificate is served without a restart, and the old one until its key is there too", async () => {
  const log = vi.spyOn(console, "log").mockReturnValue();
  const problems = vi.spyOn(console, "error").mockReturnValue();
  expect(() => createSecureServer(certificateFile, keyFile, () => {})).toThrow("ENOENT");
  const [old, renewed] = [makePair(1), makePair(2)];
  writeFileSync(certificateFile, old.certificate);
  writeFileSync(keyFile, old.key);
  const server = createSecureServer(certificateFile, keyFile, () => {});
  await new Promise<void>((done) => server.listen(0, "127.0.0.1", done));
  const { port } = server.address() as AddressInfo;
  /** Writes again and again, as the watch on the file may not have begun yet. */
  const replace = (file: string, text: string, answer: typeof log) => {
    const write = () => {
      writeFileSync(file, text);
      expect(answer).toHaveBeenCalled();
    };
    return vi.waitFor(write, { timeout: 60_000 });
  };

  await replace(certificateFile, renewed.certificate, problems);
  expect(await servedSerial(port)).toBe(1);
  await replace(keyFile, renewed.key, log);
  expect(await servedSerial(port)).toBe(2);
  server.close();
});
