/**
 * The extension that does for the shell what only an extension may do.
 *
 * Its worker sleeps while nobody needs it, for it has a process of its own. The rules that it set stay
 * in force; Chromium wakes it for what it is to tell, and the shell for a call.
 */
import type { Session } from '#app/platform/chromium/pipe.ts';
import { fileOf } from '#app/platform/chromium/program.ts';
import type { Bounds } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

/** What `companion/worker.js` offers. */
type Functions = {
  setRules(rules: object[]): void;
  notify(notification: { id: string; title: string; message: string }): void;
  /** Empty when the person closes the picker. */
  pickScreen(pages: string): string;
};

/** What it tells by itself. */
type Word = {
  /** A notification by its id. */
  clicked?: string;
  closed?: string;
  /** The work areas of the displays, after one came or went. */
  displays?: Bounds[];
};

/** Longer than it takes to tell what it was woken for. */
const REST_MS = 5000;

/** Where none may run, Chromium says so at once or never. */
const START_MS = 30_000;

export type Companion = ReturnType<typeof createCompanion>;

/** `barred` hears that Chromium doesn't let it run, and that it does after all. */
export function createCompanion(hear: (word: Word) => void, barred: (on: boolean) => void) {
  const changed = createSignal();
  let browser: Session | undefined;
  let id: string | undefined;
  let worker: Session | undefined;
  let failure: Error | undefined;
  let loading = Promise.resolve();
  /** Only a page's session can stop a worker and start it. */
  const pages = new Set<Session>();
  let asleep = false;
  let calls = 0;
  let resting: NodeJS.Timeout | undefined;
  let isBarred = false;
  let starting: NodeJS.Timeout | undefined;

  function setBarred(on: boolean) {
    clearTimeout(starting);
    if (isBarred === on) return;
    isBarred = on;
    barred(on);
  }

  function fail(error: Error) {
    console.error("[Plenora] Chromium doesn't run our extension:", error.message);
    failure = error;
    setBarred(true);
    changed.emit();
  }

  async function load(into: Session) {
    browser = into;
    id = undefined;
    asleep = false;
    clearTimeout(starting);
    starting = setTimeout(fail, START_MS, new Error('it has not started'));
    try {
      const extension = await into.send('Extensions.loadUnpacked', {
        path: fileOf('app/platform/chromium/companion'),
      });
      if (browser !== into) return;
      id = extension.id;
      changed.emit();
    } catch (error) {
      if (browser === into) fail(error as Error);
    }
  }

  /** Lets it sleep in a while, unless something happens until then. */
  function rest() {
    clearTimeout(resting);
    resting = setTimeout(() => {
      const [page] = pages;
      if (!worker || !page || calls) return;
      const session = worker;
      worker = undefined;
      asleep = true;
      page.send('ServiceWorker.stopAllWorkers').catch(() => begin(session));
    }, REST_MS);
  }

  function begin(session: Session) {
    worker = session;
    asleep = false;
    if (isBarred) failure = undefined;
    setBarred(false);
    changed.emit();
    rest();
  }

  function loadAgain() {
    if (browser && id) load(browser);
  }

  function wake() {
    asleep = false;
    const [page] = pages;
    const scopeURL = `chrome-extension://${id}/`;
    if (page) page.send('ServiceWorker.startWorker', { scopeURL }).catch(loadAgain);
    else loadAgain();
  }

  async function getWorker() {
    // A worker from before the loading is about to end.
    while (!worker || !id) {
      if (failure) throw failure;
      if (asleep) wake();
      await new Promise<void>((resolve) => {
        const release = changed.listen(() => {
          release();
          resolve();
        });
      });
    }
    return worker;
  }

  return {
    /** Loads it into that Chromium, once, for one more page. Resolves when that is done, or has failed. */
    join(next: Session, page: Session, onGone: (listener: () => void) => void) {
      page.tell('ServiceWorker.enable');
      pages.add(page);
      onGone(() => pages.delete(page));
      if (browser !== next) loading = load(next);
      return loading;
    },

    /** The extension's worker has started, for the first time or again. */
    attach(session: Session, onGone: (listener: () => void) => void) {
      session.on('Runtime.consoleAPICalled', () => begin(session));
      session.on('Runtime.bindingCalled', ({ payload }) => {
        hear(JSON.parse(payload));
        rest();
      });
      session.tell('Runtime.enable');
      // Before its script runs, since it may have been woken to tell something.
      session.tell('Runtime.addBinding', { name: 'tellShell' });
      const run = () => session.tell('Runtime.runIfWaitingForDebugger');
      run();
      // After its sleep it is the same one, and waits again.
      session.on('Inspector.targetReloadedAfterCrash', run);
      const startAgain = () => {
        if (worker !== session) return;
        worker = undefined;
        // Nothing else would start it again.
        loadAgain();
      };
      session.on('Inspector.targetCrashed', startAgain);
      onGone(startAgain);
    },

    /** Another Chromium starts, or this one has ended. */
    reset(reason?: Error) {
      browser = undefined;
      worker = undefined;
      asleep = false;
      failure = reason;
      clearTimeout(starting);
      changed.emit();
    },

    /** Chromium would keep it for its next start, and start more slowly with it. */
    leave() {
      const loaded = id;
      id = undefined;
      if (loaded) browser?.tell('Extensions.uninstall', { id: loaded });
    },

    /** Waits for the worker where it hasn't started yet. */
    async call<Name extends keyof Functions>(
      name: Name,
      ...input: Parameters<Functions[Name]>
    ): Promise<ReturnType<Functions[Name]>> {
      calls++;
      try {
        const session = await getWorker();
        const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
          expression: `companion.${name}(...${JSON.stringify(input)})`,
          awaitPromise: true,
          returnByValue: true,
        });
        if (exceptionDetails) {
          throw new Error(exceptionDetails.exception?.description ?? `${name} failed`);
        }
        return result.value as ReturnType<Functions[Name]>;
      } finally {
        calls--;
        rest();
      }
    },
  };
}
