/** The extension that does for the shell what only an extension may do. */
import type { Session } from '#app/platform/chromium/pipe.ts';
import type { Bounds } from '#app/platform/platform.ts';
import { createSignal } from '#app/platform/signal.ts';

/** What `companion/worker.js` offers. */
type Functions = {
  displays(): Bounds[];
  setRules(rules: object[]): void;
  notify(notification: { id: string; title: string; message: string }): void;
  idleSeconds(): number;
  pickScreen(pages: string): string;
};

type Word = { clicked?: string; displays?: Bounds[] };

export type Companion = ReturnType<typeof createCompanion>;

export function createCompanion(hear: (word: Word) => void) {
  const changed = createSignal();
  let worker: Session | undefined;
  let failure: Error | undefined;

  async function getWorker() {
    while (!worker) {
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
    /** The extension's worker has started, for the first time or again. */
    attach(session: Session) {
      const release = session.on('Runtime.consoleAPICalled', () => {
        release();
        session.tell('Runtime.addBinding', { name: 'tellShell' });
        worker = session;
        changed.emit();
      });
      session.on('Runtime.bindingCalled', ({ payload }) => hear(JSON.parse(payload)));
      session.tell('Runtime.enable');
      session.tell('Runtime.runIfWaitingForDebugger');
    },
    /** It can't be there: whoever calls it hears why. */
    fail(error: Error) {
      worker = undefined;
      failure = error;
      changed.emit();
    },
    /** Chromium starts, and the extension with it. */
    expect() {
      failure = undefined;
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
