/** The whole shell on a desktop in memory, against a backend that answers what the test says. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { createMemoryPlatform } from '#app/platform/memory/platform.ts';
import { createPlenora, type Outside } from '#app/plenora.ts';
import { start } from '#app/runtime/main.ts';
import type { StoreName, StoreValues } from '#app/stores/index.ts';

type PlatformOptions = Parameters<typeof createMemoryPlatform>[0];

export const BACKEND = 'https://backend.test';

/** A folder of the test's own. */
export function testFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-shell-'));
  // Registers with the running test, so the folder has to be asked for within one; several shells
  // can share it until that test ends.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

type Asked = { path: string; headers: Headers; body: unknown };
type Reply = Response | { status?: number; token?: string; body?: unknown };

/** Answers by path; a path without an answer gets none, as from an unreachable backend. */
function createFakeBackend(answers: Record<string, (asked: Asked) => Reply | Promise<Reply>>) {
  const asked: Asked[] = [];
  return {
    asked,
    answers,
    asks: (path: string) => asked.filter((each) => each.path === path),
    async fetch(address: string, options: RequestInit = {}) {
      // The keys of `answers` are what follows `BACKEND`, query included:
      // `${BACKEND}/rpc/telemetry.config` is looked up as '/rpc/telemetry.config'.
      const path = address.replace(BACKEND, '');
      const body = options.body ? JSON.parse(String(options.body)) : undefined;
      const question = { path, headers: new Headers(options.headers), body };
      // Noted before an answer is sought, so `asks` also finds requests that fail.
      asked.push(question);
      // Lets an abort end a request whose answer never settles, as with a real fetch: the race
      // then rejects with the signal's reason.
      const givenUp = new Promise<never>((_, reject) => {
        options.signal?.addEventListener('abort', () => reject(options.signal?.reason));
      });
      // Without an answer for the path the race gets undefined and resolves at once, which the
      // next line turns into the error of a failed connection.
      const reply = await Promise.race([answers[path]?.(question), givenUp]);
      if (!reply) throw new TypeError('fetch failed');
      if (reply instanceof Response) return reply;
      return Response.json(reply.body ?? {}, {
        status: reply.status ?? 200,
        headers: reply.token ? { 'set-auth-token': reply.token } : {},
      });
    },
  };
}

export type FakeBackend = ReturnType<typeof createFakeBackend>;

/** A desktop with the shell on it, which `start` starts. */
export function createShellTest(
  options: Partial<PlatformOptions> = {},
  outside: Partial<Outside> & { answers?: FakeBackend['answers'] } = {},
) {
  // A `userData` in `options` replaces the fresh folder; giving the same one to two shells in turn
  // plays a restart that finds the saved files.
  const platform = createMemoryPlatform({ userData: testFolder(), ...options });
  const backend = createFakeBackend(outside.answers ?? {});
  // `outside` is spread last, so a test can replace what stands before it, the backend's `fetch`
  // included.
  const plenora = createPlenora(platform, {
    backend: BACKEND,
    fetch: backend.fetch,
    logInToDiscord: async () => {
      throw new Error("Discord isn't running");
    },
    startCrashReporter() {},
    pages: '/pages',
    ...outside,
  });

  const page = () => {
    // Looked up anew at each call, so that a window opened later is found too; with several open,
    // the first one counts.
    const [window] = platform.windows.open;
    if (!window) throw new Error('No window is open');
    return window;
  };

  return {
    ...platform,
    platform,
    backend,
    plenora,
    page,
    start: () => start(platform, plenora.definition),
    /** What the page heard as its commands, in order. */
    commands: () =>
      page()
        .pushes.filter(([channel, name]) => channel === 'event' && name === 'command')
        .map(([, , command]) => command),
    async store<Name extends StoreName>(name: Name) {
      const answer = await page().call('app.getStore', name);
      return (answer as { value: StoreValues[Name] }).value;
    },
    // Reads the record through the page first and sends it back whole, so that settings not named
    // in the patch keep their values.
    async change(settings: Partial<StoreValues['settings']>) {
      const answer = (await page().call('app.getStore', 'settings')) as { value: object };
      await page().call('app.setStore', {
        name: 'settings',
        value: { ...answer.value, ...settings },
      });
    },
  };
}
