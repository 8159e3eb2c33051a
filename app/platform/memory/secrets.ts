import type { PlatformSecrets } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

const MARK = 'sealed:';

/** Not the text as it stands, so that a test can tell a stored secret from a plain one. */
export function createSecrets() {
  const asking = createSignal<boolean>();
  let isAsking = false;
  let opened = Promise.resolve();

  const secrets = {
    has: true,
    standIn: false,
    switchToStandIn() {
      secrets.standIn = true;
    },
    opened: () => opened,
    onAsking(listener: (on: boolean) => void) {
      if (isAsking) listener(true);
      return asking.listen(listener);
    },
    /** The store is locked from the start. Gives what the person does: they unlock it, or refuse. */
    lock() {
      let settle = () => {};
      opened = new Promise((resolve) => {
        settle = resolve;
      });
      secrets.has = false;
      isAsking = true;
      return {
        answer(unlocked: boolean) {
          secrets.has = unlocked;
          isAsking = false;
          asking.emit(false);
          settle();
        },
      };
    },
    available: (): boolean => secrets.has,
    encrypt: (text: string) => Buffer.from(MARK + Buffer.from(text).toString('base64')),
    decrypt(bytes: Uint8Array) {
      const sealed = Buffer.from(bytes).toString();
      if (!secrets.has || !sealed.startsWith(MARK))
        throw new Error('These bytes were not encrypted here');
      return Buffer.from(sealed.slice(MARK.length), 'base64').toString();
    },
  } satisfies PlatformSecrets & Record<string, unknown>;
  return secrets;
}
