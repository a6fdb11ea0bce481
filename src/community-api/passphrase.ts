import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";

const hashConfig = { rounds: 15, block: 8, lanes: 3, salt: 16, bytes: 32 } as const;
const hashForm = /^\$scrypt\$ln=(\d{1,2}),r=(\d{1,2}),p=(\d{1,2})\$([\w+/]+)\$([\w+/]+)$/;

export const longestPassphrase = 256; // bytes

function derive(passphrase: string, salt: Buffer, rounds: number, block: number, lanes: number): Promise<Buffer> {
  const N = 2 ** rounds;
  const options: ScryptOptions = { N, r: block, p: lanes, maxmem: 256 * N * block };
  return new Promise((resolve, reject) => {
    scrypt(passphrase, salt, hashConfig.bytes, options, (error, key) => (error ? reject(error) : resolve(key)));
  });
}

function unpadded(bytes: Buffer): string {
  return bytes.toString("base64").replace(/=+$/, "");
}

/** The text for `admin_hash`. */
export async function hashPassphrase(passphrase: string): Promise<string> {
  const { rounds, block, lanes } = hashConfig;
  const salt = randomBytes(hashConfig.salt);
  const hash = await derive(passphrase, salt, rounds, block, lanes);
  return `$scrypt$ln=${rounds},r=${block},p=${lanes}$${unpadded(salt)}$${unpadded(hash)}`;
}

export async function isPassphrase(given: unknown, wanted: string): Promise<boolean> {
  const [, rounds, block, lanes, salt, hash] = hashForm.exec(wanted) ?? [];
  if (typeof given !== "string" || Buffer.byteLength(given) > longestPassphrase || !hash) return false;
  const key = Buffer.from(hash, "base64");
  const derived = await derive(given, Buffer.from(salt, "base64"), Number(rounds), Number(block), Number(lanes));
  return key.length === derived.length && timingSafeEqual(key, derived);
}
