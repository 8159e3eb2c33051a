import { runnerImport } from 'vite';
import type { BrowserCommand } from 'vitest/node';
import type { LocalBackend } from '#backend/local/start-backend.ts';

const running = new Map<string, LocalBackend>();

type Module = typeof import('#backend/local/start-backend.ts');
let loading: Promise<{ module: Module }> | undefined;

/** The Node side of `startPageBackend`: a page can't start a server, but its test runner can. */
export const backendCommands = {
  /** Answers the new backend's address, by which it is called from then on. */
  startBackend: (async ({ project }) => {
    // Only now: the runner's own configuration has to stand without it.
    loading ??= runnerImport<Module>('/backend/local/start-backend.ts', { configFile: false });
    const { module } = await loading;
    const backend = await module.startBackend({ test: true, mail: () => {} });
    running.set(backend.address, backend);
    project.vitest.onClose(() => backend.close());
    return backend.address;
  }) satisfies BrowserCommand<[]>,

  callBackend: ((_, address: string, operation: BackendOperation, given: unknown[]) => {
    const backend = running.get(address);
    if (!backend) throw new Error(`No backend at "${address}"`);
    return (backend[operation] as (...given: unknown[]) => unknown)(...given);
  }) satisfies BrowserCommand<[string, BackendOperation, unknown[]]>,
};

export type BackendOperation = Exclude<keyof LocalBackend, 'address' | 'tables'>;
