import type { PlatformSecrets } from '#app/platform/platform.ts';

const MARK = 'sealed:';

/** Not the text as it stands, so that a test can tell a stored secret from a plain one. */
export function createSecrets() {
  const secrets = {
    has: true,
    standIn: false,
    switchToStandIn() {
      secrets.standIn = true;
    },
    available: (): boolean => secrets.has,
    encrypt: (text: string) => Buffer.from(MARK + Buffer.from(text).toString('base64')),
    decrypt(bytes: Uint8Array) {
      const sealed = Buffer.from(bytes).toString();
      if (!sealed.startsWith(MARK)) throw new Error('These bytes were not encrypted here');
      return Buffer.from(sealed.slice(MARK.length), 'base64').toString();
    },
  } satisfies PlatformSecrets & Record<string, unknown>;
  return secrets;
}
