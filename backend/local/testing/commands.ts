import { createServer } from 'vite';
import type { BrowserCommand } from 'vitest/node';
import type { LocalBackend } from '#backend/local/start-backend.ts';

const running = new Map<string, LocalBackend>();

type BackendModule = typeof import('#backend/local/start-backend.ts');
type ServiceModule = typeof import('#backend/local/testing/fake-model-service.ts');
let loading: ReturnType<typeof load> | undefined;

/** It stays open, since the backend loads some of its parts only once they are needed. */
async function load(onClose: (close: () => Promise<void>) => void) {
  const server = await createServer({
    configFile: false,
    appType: 'custom',
    logLevel: 'error',
    server: { middlewareMode: true, hmr: false, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  onClose(() => server.close());
  const path = '/backend/local/testing/fake-model-service.ts';
  const { startFakeModelService } = (await server.ssrLoadModule(path)) as ServiceModule;
  const { address, close } = await startFakeModelService();
  onClose(async () => close());
  const module = (await server.ssrLoadModule('/backend/local/start-backend.ts')) as BackendModule;
  return { ...module, modelService: { address, patienceMs: 10_000 } };
}

/** The Node side of `startPageBackend`: a page can't start a server, but its test runner can. */
export const backendCommands = {
  /** Answers the new backend's address, by which it is called from then on. */
  startBackend: (async ({ project }) => {
    // Only now: the runner's own configuration has to stand without it.
    loading ??= load((close) => project.vitest.onClose(close));
    const { startBackend, modelService } = await loading;
    const backend = await startBackend({ test: true, modelService, mail: () => {} });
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
