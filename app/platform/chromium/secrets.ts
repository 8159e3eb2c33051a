import type { PlatformSecrets } from '#app/platform/platform.ts';
import { freshKey, keyOfFolder, seal, unseal } from '#common/sealing.ts';
import { createSignal } from '#common/signal.ts';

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
      try {
        key = standIn ? keyOfFolder(userData()) : await systemKey(freshKey(), ask);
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

    encrypt: (text) => seal(theKey(), text),
    decrypt: (bytes) => unseal(theKey(), bytes),
  } satisfies PlatformSecrets & Record<string, unknown>;
}
