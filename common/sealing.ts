/** Keeps secrets so that only who has the key reads them. */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile, setAside } from '#common/stored-file.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

export const freshKey = (): Buffer => randomBytes(KEY_BYTES);

export function seal(key: Uint8Array, text: string): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv(CIPHER, key, nonce);
  const sealed = [cipher.update(text, 'utf8'), cipher.final()];
  return Buffer.concat([nonce, cipher.getAuthTag(), ...sealed]);
}

/** Fails where it was sealed with another key, or changed since. */
export function unseal(key: Uint8Array, bytes: Uint8Array): string {
  const sealed = Buffer.from(bytes);
  const nonce = sealed.subarray(0, NONCE_BYTES);
  const tag = sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
  const decipher = createDecipheriv(CIPHER, key, nonce, { authTagLength: TAG_BYTES });
  decipher.setAuthTag(tag);
  const text = decipher.update(sealed.subarray(NONCE_BYTES + TAG_BYTES));
  return Buffer.concat([text, decipher.final()]).toString('utf8');
}

/** The key in a file that only this user can read, made with the first use of the folder. */
export function keyOfFolder(folder: string): Buffer {
  const path = join(folder, 'key');
  try {
    const kept = readFileSync(path);
    if (kept.length === KEY_BYTES) return kept;
  } catch {
    // The first use, or a file that can't be read.
  }
  setAside(path, Date.now());
  const fresh = freshKey();
  replaceFile(path, fresh);
  return fresh;
}
