import { mkdtempSync, rmSync, unwatchFile, writeFileSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { connect } from "node:tls";
import { afterEach, expect, test, vi } from "vitest";
import { createSecureServer } from "./secure-server";

// Made for this test alone, until 2126: openssl req -x509 -newkey ed25519 -nodes -days 36500 -subj /CN=old
const pairs = {
  old: {
    certificate: `-----BEGIN CERTIFICATE-----
MIIBMjCB5aADAgECAhRWGTtOtE4P4dhjPUn+JD5O6JOQLTAFBgMrZXAwDjEMMAoG
A1UEAwwDb2xkMCAXDTI2MTIyODAyMzMwOFoYDzIxMjYxMjA0MDIzMzA4WjAOMQww
CgYDVQQDDANvbGQwKjAFBgMrZXADIQBxcJTQn/P2l99fWv7nEQ8AwsizZGvr+FZA
WTKN6zjOUaNTMFEwHQYDVR0OBBYEFNTf/tWiaPcj4Klw7SS66rE47pP4MB8GA1Ud
IwQYMBaAFNTf/tWiaPcj4Klw7SS66rE47pP4MA8GA1UdEwEB/wQFMAMBAf8wBQYD
K2VwA0EAh5N6Eb54aDi1DxIph04sWeV/gtUvLI/do/yCr3cuRB3HUh6rJGAW2sok
eCa0hcz/EB/eHibdw19yq5RzS2W1Cw==
-----END CERTIFICATE-----`,
    key: `-----BEGIN PRIVATE KEY-----
MC4CAQAwBQYDK2VwBCIEIH4fkH2Qvaq1w/eaWY3rWLRCtxqj/JIreF/JuQdErVOk
-----END PRIVATE KEY-----`,
  },
  new: {
    certificate: `-----BEGIN CERTIFICATE-----
MIIBMjCB5aADAgECAhQoe4blVCx6f7OT4D5dNjSIib7BYzAFBgMrZXAwDjEMMAoG
A1UEAwwDbmV3MCAXDTI2MTIyODAyMzMwOFoYDzIxMjYxMjA0MDIzMzA4WjAOMQww
CgYDVQQDDANuZXcwKjAFBgMrZXADIQDNuN+hUSE3JiWbAwaOvwh+ohkzdtbIXak/
iHKsBCLzv6NTMFEwHQYDVR0OBBYEFHVEkWq9VgVQ6a0DwTL3NGvDbaMtMB8GA1Ud
IwQYMBaAFHVEkWq9VgVQ6a0DwTL3NGvDbaMtMA8GA1UdEwEB/wQFMAMBAf8wBQYD
K2VwA0EApEG8brBlJeMRVOsYlojrWmegjD/zNr1zI12S9OYVbQ3tuK3ZLvL+e5kd
hmBbBgPJrv7YNGNtZeO9RHyQ1KtGBg==
-----END CERTIFICATE-----`,
    key: `-----BEGIN PRIVATE KEY-----
MC4CAQAwBQYDK2VwBCIEIFJZ6k8FQsfpuQ4j6JsJZWkM3BDMSejQ62YddIKP82lf
-----END PRIVATE KEY-----`,
  },
};

const folder = mkdtempSync(join(tmpdir(), "certificate-"));
const [certificateFile, keyFile] = [join(folder, "certificate"), join(folder, "key")];

afterEach(() => {
  for (const file of [certificateFile, keyFile]) unwatchFile(file);
  rmSync(folder, { recursive: true });
  vi.restoreAllMocks();
});

/** Whose certificate a new visitor is shown. */
function servedName(port: number): Promise<string> {
  return new Promise((resolve, reject) => {
    const visitor = connect({ port, host: "127.0.0.1", rejectUnauthorized: false }, () => {
      resolve(String(visitor.getPeerCertificate().subject.CN));
      visitor.destroy();
    });
    visitor.on("error", reject);
  });
}

test("a renewed certificate is served without a restart, and the old one until its key is there too", async () => {
  const log = vi.spyOn(console, "log").mockReturnValue();
  const problems = vi.spyOn(console, "error").mockReturnValue();
  expect(() => createSecureServer(certificateFile, keyFile, () => {})).toThrow("ENOENT");
  writeFileSync(certificateFile, pairs.old.certificate);
  writeFileSync(keyFile, pairs.old.key);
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

  await replace(certificateFile, pairs.new.certificate, problems);
  expect(await servedName(port)).toBe("old");
  await replace(keyFile, pairs.new.key, log);
  expect(await servedName(port)).toBe("new");
  server.close();
});
