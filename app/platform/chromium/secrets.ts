import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PlatformSecrets } from '#app/platform/platform.ts';
import { replaceFile, setAside } from '#app/stored-file.ts';
import { createSignal } from '#common/signal.ts';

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
  systemKey: (fresh: Buffer, asking: (on: boolean) => void) => Promise<Buffer | undefined>,
) {
  const asking = createSignal<boolean>();
  let isAsking = false;
  let settle = () => {};
  const opened = new Promise<void>((resolve) => {
    settle = resolve;
  });
  let standIn = false;
  let key: Buffer | undefined;

  function ask(on: boolean) {
    isAsking = on;
    asking.emit(on);
  }

  const theKey = () => {
    if (!key) throw new Error('This system has no key store');
    return key;
  };

  return {
    /** Takes as long as the person needs to unlock the key store. */
    async open() {
      const fresh = randomBytes(KEY_BYTES);
      try {
        key = standIn ? keyOfFolder(userData(), fresh) : await systemKey(fresh, ask);
      } catch (error) {
        console.error('[Plenora] nothing can be kept encrypted', error);
      }
      settle();
    },
    opened: () => opened,
    onAsking(listener) {
      if (isAsking) listener(true);
      return asking.listen(listener);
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
    // The first use, or a file that can't be read.
  }
  setAside(path, Date.now());
  replaceFile(path, fresh);
  return fresh;
}
