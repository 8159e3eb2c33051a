import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Platform } from '#app/platform/platform.ts';
import { replaceFile } from '#app/runtime/json-file.ts';
import { createSignal } from '#src/lib/signal.ts';

export type TokenKeeper = ReturnType<typeof createTokenKeeper>;

/**
 * The signed-in account's bearer token.
 *
 * Only its encrypted form is ever stored; without encryption it lives until the shell ends. The
 * pages never see it: the desktop adds it to their requests to `backend`.
 */
export function createTokenKeeper({ app, pages, secrets }: Platform, backend: string) {
  const changed = createSignal();
  const path = () => join(app.folder('userData'), 'session.bin');
  let token: string | undefined;
  let isRead = false;
  let given = Promise.resolve();

  function read() {
    if (!isRead) {
      isRead = true;
      try {
        token = secrets.decrypt(readFileSync(path()));
      } catch {
        // Nobody signed in, or in another keyring: either way nobody is signed in here.
      }
    }
    return token;
  }

  function store(next: string | undefined) {
    if (next && secrets.available()) {
      try {
        return replaceFile(path(), secrets.encrypt(next));
      } catch (error) {
        console.error('[Plenora] the account is signed in until the program ends', error);
      }
    }
    // Whoever was signed in before must not come back.
    rmSync(path(), { force: true });
  }

  /** Has the pages' requests carry the token as it is now. */
  function give() {
    given = given
      .then(() => pages.setBearer(backend, read()))
      .catch((error) => console.error("[Plenora] the pages don't get the account's token", error));
    return given;
  }

  return {
    read,
    give,
    /** Resolves once the pages' requests carry the token. */
    given: () => given,
    /** Listeners hear of it once the pages' next request carries the new token. */
    async keep(next: string | undefined) {
      store(next);
      isRead = true;
      token = next;
      await give();
      changed.emit();
    },
    onChange: changed.listen,
  };
}
