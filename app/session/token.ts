import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Platform } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';
import { replaceFile, setAside, tryToRemoveFile } from '#common/stored-file.ts';

export type TokenKeeper = ReturnType<typeof createTokenKeeper>;

/**
 * Each backend knows the tokens that it gave, and no others: a guest who was elsewhere in the meantime
 * has no way back but the old one. `named` is the address of one that isn't this machine's own.
 */
const fileFor = (named: string | undefined) =>
  named ? `session-${new URL(named).host.replaceAll(':', '-')}.bin` : 'session.bin';

/**
 * The signed-in account's bearer token.
 *
 * Only its encrypted form is ever stored; without encryption it lives until the shell ends. The
 * pages never see it: the desktop adds it to their requests to `backend`.
 */
export function createTokenKeeper(
  { app, pages, secrets, time }: Platform,
  backend: string,
  named: string | undefined,
) {
  const changed = createSignal();
  const path = () => join(app.folder('userData'), fileFor(named));
  let token: string | undefined;
  /**
   * Whether we know what is stored. The session of a key store that stays locked is somebody's
   * account, which there may be no other way back to.
   */
  let isKnown = false;
  let given: Promise<void> | undefined;

  async function load() {
    await secrets.opened();
    try {
      isKnown = !existsSync(path());
      if (isKnown) return;
      token = secrets.decrypt(readFileSync(path()));
      isKnown = true;
    } catch {
      // Encrypted with a key that isn't at hand: nobody is signed in here.
    }
  }

  function store(next: string | undefined) {
    if (next && secrets.available()) {
      try {
        if (!isKnown) setAside(path(), time.now());
        replaceFile(path(), secrets.encrypt(next));
        isKnown = true;
        return;
      } catch (error) {
        console.error('[Plenora] the account is signed in until the program ends', error);
      }
    }
    // Whoever was signed in before must not come back.
    if (isKnown) tryToRemoveFile(path());
  }

  /** Has the pages' requests carry the token as it is now. */
  function give() {
    given = (given ?? load())
      .then(() => pages.setBearer(backend, token))
      .catch((error) => console.error("[Plenora] the pages don't get the account's token", error));
    return given;
  }

  return {
    /** Nothing before `given`: until then nobody knows who is signed in. */
    read: () => token,
    give,
    /** Resolves once the pages' requests carry the token. */
    given: () => given ?? give(),
    /** Listeners hear of it once the pages' next request carries the new token. */
    async keep(next: string | undefined) {
      await (given ?? give());
      store(next);
      token = next;
      await give();
      changed.emit();
    },
    onChange: changed.listen,
  };
}
