import { commands } from 'vitest/browser';
import type { LocalBackend } from '#backend/local/start-backend.ts';
import type { BackendOperation } from '#backend/local/testing/commands.ts';

declare module 'vitest/browser' {
  interface BrowserCommands {
    startBackend: () => Promise<string>;
    callBackend: (
      address: string,
      operation: BackendOperation,
      given: unknown[],
    ) => Promise<unknown>;
  }
}

/** A backend as a page test has it: the same operations, all of them answered later. */
export type PageBackend = { address: string } & {
  [Operation in BackendOperation]: (
    ...given: Parameters<LocalBackend[Operation]>
  ) => Promise<Awaited<ReturnType<LocalBackend[Operation]>>>;
};

/**
 * Starts a backend for a test that runs in a page; it ends with the run.
 *
 * ```ts
 * const backend = await startPageBackend();
 * const ann = await backend.newPerson('ann');
 * connect(ann.address, bridge);
 * await backend.misbehave({ to: 'messages.send', how: 'drop', every: 3 });
 * ```
 *
 * Tests in Node.js call `startBackend({ test: true })` and close it themselves.
 */
export async function startPageBackend(): Promise<PageBackend> {
  const address = await commands.startBackend();
  return new Proxy(
    { address },
    {
      get: (target, operation: BackendOperation | 'address' | 'then') => {
        if (operation === 'address') return target.address;
        // Awaiting the backend itself asks for this.
        if (operation === 'then') return;
        return (...given: unknown[]) => commands.callBackend(address, operation, given);
      },
    },
  ) as PageBackend;
}
