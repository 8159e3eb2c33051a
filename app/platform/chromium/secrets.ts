import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PlatformSecrets } from '#app/platform/platform.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/**
 * Encrypts with one key, which the system's key store holds. Where the system has no key store
 * there is no key, and nothing can be encrypted.
 */
export function createSecrets(
  userData: () => string,
  systemKey: (fresh: Buffer) => Promise<Buffer | undefined>,
) {
  let standIn = false;
  let key: Buffer | undefined;

  const theKey = () => {
    if (!key) throw new Error('This system has no key store');
    return key;
  };

  return {
    /** Before this nothing can be encrypted. */
    async open() {
      const fresh = randomBytes(KEY_BYTES);
      key = standIn ? keyOfFolder(userData(), fresh) : await systemKey(fresh);
    },

    switchToStandIn() {
      standIn = true;
    },
    available: () => key !== undefined,

    encrypt(text: string) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, theKey(), nonce);
      const sealed = [cipher.update(text, 'utf8'), cipher.final()];
      return Buffer.concat([nonce, cipher.getAuthTag(), ...sealed]);
    },

    decrypt(bytes: Uint8Array) {
      const sealed = Buffer.from(bytes);
      const nonce = sealed.subarray(0, NONCE_BYTES);
      const tag = sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
      const decipher = createDecipheriv(CIPHER, theKey(), nonce, { authTagLength: TAG_BYTES });
      decipher.setAuthTag(tag);
      const text = decipher.update(sealed.subarray(NONCE_BYTES + TAG_BYTES));
      return Buffer.concat([text, decipher.final()]).toString('utf8');
    },
  } satisfies PlatformSecrets & Record<string, unknown>;
}

/** The key in a file that only this user can read, made with the first use of the folder. */
function keyOfFolder(folder: string, fresh: Buffer) {
  const path = join(folder, 'key');
  try {
    const kept = readFileSync(path);
    if (kept.length === KEY_BYTES) return kept;
  } catch {
    // The first use.
  }
  mkdirSync(folder, { recursive: true });
  writeFileSync(path, fresh, { mode: 0o600 });
  return fresh;
}
