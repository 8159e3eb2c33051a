/*
 * Stands in for the preload bridge: `install` puts an object on `globalThis` whose `call` looks up
 * an answer by path and whose `on` registers listeners. A store written by the page through
 * `app.setStore` or by the test ends in `set`, which replaces the value and then tells the
 * listeners.
 */
import type { Plenora } from '#app/preload.ts';
import { type StoreName, type StoreValues, stores } from '#app/stores/index.ts';

/** The shell as a page sees it: its stores in memory, every call noted. */
export function createFakeShell() {
  const listeners = new Set<{ channel: string; hear: (...values: unknown[]) => void }>();
  const values: Record<StoreName, unknown> = {
    settings: stores.settings.initial,
    shell: stores.shell.initial,
  };

  function push(channel: string, ...sent: unknown[]) {
    // Goes over a copy, so that a listener may add or remove others while it is called.
    for (const listener of [...listeners]) if (listener.channel === channel) listener.hear(...sent);
  }

  const shell = {
    calls: [] as [path: string, input: unknown][],
    /** What the next calls give; a function may fail. */
    answers: {
      'app.getStore': (name) => values[name as StoreName],
      'app.setStore': (input) => {
        const { name, value } = input as { name: StoreName; value: unknown };
        shell.set(name, value);
        return null;
      },
    } as Record<string, (input: unknown) => unknown>,
    set(name: StoreName, value: unknown) {
      values[name] = value;
      push('store', name, value);
    },
    change<Name extends StoreName>(name: Name, patch: Partial<StoreValues[Name]>) {
      shell.set(name, { ...(values[name] as object), ...patch });
    },
    send: (command: object) => push('event', 'command', command),
    install() {
      const plenora: Plenora = {
        async call(path, input) {
          shell.calls.push([path, input]);
          // A path without an answer gives null, and an answer that throws rejects the call
          // instead of yielding `ok: false`.
          return { ok: true, value: (await shell.answers[path]?.(input)) ?? null };
        },
        on(channel, hear) {
          const listener = { channel, hear };
          listeners.add(listener);
          return () => {
            listeners.delete(listener);
          };
        },
      };
      globalThis.plenora = plenora;
      return shell;
    },
  };
  return shell;
}
