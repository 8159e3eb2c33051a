/** Reports crashes, where the backend names a service that wants to hear of them. */
import { join } from 'node:path';
import { z } from 'zod';
import type { Platform } from '#app/platform/platform.ts';
import { openJsonFile } from '#app/runtime/json-file.ts';
import { createClient, type Fetch } from '#realtime/rpc.ts';

const telemetryConfig = z.object({
  sentryDsn: z.string().optional(),
  environment: z.string().optional(),
});
type Config = z.output<typeof telemetryConfig>;

/** Passwords and tokens pass through both processes, and people's words: only the crash is told. */
const DATA_COLLECTION = {
  userInfo: false,
  cookies: false,
  httpHeaders: false,
  httpBodies: [],
  urlQueryParams: false,
  stackFrameVariables: false,
};

/** What both processes start their reporter with. */
export type CrashReports = {
  dsn: string;
  environment: string;
  release: string;
  dataCollection: typeof DATA_COLLECTION;
};

export type Telemetry = ReturnType<typeof createTelemetry>;

export function createTelemetry(
  { app, time }: Platform,
  backend: string,
  fetch: Fetch,
  startReporter: (options: CrashReports) => void,
) {
  let settle: (options: CrashReports | null) => void;
  const known = new Promise<CrashReports | null>((resolve) => {
    settle = resolve;
  });

  function begin({ sentryDsn, environment }: Config) {
    const options = sentryDsn
      ? {
          dsn: sentryDsn,
          environment: environment ?? (app.packaged ? 'production' : 'development'),
          release: `plenora@${app.version}`,
          dataCollection: DATA_COLLECTION,
        }
      : null;
    if (options) startReporter(options);
    settle(options);
  }

  async function ask() {
    // Without the account's token: it concerns the program, whoever is signed in.
    const client = createClient(backend, { fetch });
    return telemetryConfig.parse(await client.call('telemetry.config'));
  }

  return {
    /** Null when nobody wants to hear of crashes; waits until the backend has told. */
    crashReports: () => known,

    /** The configuration of the last start serves at once; a new one counts from the next start. */
    async startTelemetry(ready: Promise<void>) {
      const file = openJsonFile(join(app.folder('userData'), 'telemetry.json'), time.now);
      const saved = file.get('config', telemetryConfig);
      if (saved) begin(saved);
      await ready;
      const fresh = await ask().catch(() => undefined);
      if (fresh) file.set('config', fresh);
      if (!saved) begin(fresh ?? {});
    },
  };
}

export async function startCrashReporter(options: CrashReports) {
  const { init } = await import('@sentry/node');
  init({
    ...options,
    tracesSampleRate: 1,
    // The terminal has the codes of mails that a local backend can't send.
    integrations: (all) => all.filter(({ name }) => name !== 'Console'),
  });
}
