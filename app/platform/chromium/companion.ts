/** The extension that does for the shell what only an extension may do. */
import type { Session } from '#app/platform/chromium/pipe.ts';
import { fileOf } from '#app/platform/chromium/program.ts';
import type { Bounds } from '#app/platform/platform.ts';
import { createSignal } from '#src/lib/signal.ts';

/** What `companion/worker.js` offers. */
type Functions = {
  setRules(rules: object[]): void;
  notify(notification: { id: string; title: string; message: string }): void;
  idleSeconds(): number;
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

export type Companion = ReturnType<typeof createCompanion>;

export function createCompanion(hear: (word: Word) => void) {
  const changed = createSignal();
  let browser: Session | undefined;
  let id: string | undefined;
  let worker: Session | undefined;
  let failure: Error | undefined;
  let loading = Promise.resolve();

  async function load(into: Session) {
    browser = into;
    id = undefined;
    try {
      const extension = await into.send('Extensions.loadUnpacked', {
        path: fileOf('app/platform/chromium/companion'),
      });
      if (browser === into) id = extension.id;
    } catch (error) {
      if (browser === into) failure = error as Error;
    }
    changed.emit();
  }

  async function getWorker() {
    // A worker from before the loading is about to end.
    while (!worker || !id) {
      if (failure) throw failure;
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
    /** Loads it into that Chromium, once. Resolves when that is done, or has failed. */
    join(next: Session) {
      if (browser !== next) loading = load(next);
      return loading;
    },

    /** The extension's worker has started, for the first time or again. */
    attach(session: Session, onGone: (listener: () => void) => void) {
      const release = session.on('Runtime.consoleAPICalled', () => {
        release();
        session.tell('Runtime.addBinding', { name: 'tellShell' });
        worker = session;
        changed.emit();
      });
      session.on('Runtime.bindingCalled', ({ payload }) => hear(JSON.parse(payload)));
      session.tell('Runtime.enable');
      session.tell('Runtime.runIfWaitingForDebugger');
      const startAgain = () => {
        if (worker !== session) return;
        worker = undefined;
        // Nothing else would start it again.
        if (browser && id) load(browser);
      };
      session.on('Inspector.targetCrashed', startAgain);
      onGone(startAgain);
    },

    /** Another Chromium starts, or this one has ended. */
    reset(reason?: Error) {
      browser = undefined;
      worker = undefined;
      failure = reason;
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
    },
  };
}
