/** The shell process. */
import { join } from 'node:path';
import { discordLogin } from '#app/discord-client.ts';
import { createLocalBackend } from '#app/local-backend.ts';
import { createChromiumPlatform } from '#app/platform/chromium/platform.ts';
import { LoadAborted } from '#app/platform/platform.ts';
import { createPlenora } from '#app/plenora.ts';
import { start } from '#app/runtime/main.ts';
import { startCrashReporter } from '#app/telemetry.ts';

const { PLENORA_BACKEND, PLENORA_DISCORD_APP } = process.env;

// What nobody waits for may fail without ending the program, and a call with it.
process.on('unhandledRejection', (error) => {
  // A window that was closed while its page loaded is no failure.
  if (!(error instanceof LoadAborted)) console.error('[Plenora]', error);
});
// The terminal that we write to may be closed long before the program.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

const platform = createChromiumPlatform();
const local = PLENORA_BACKEND
  ? undefined
  : await createLocalBackend(platform.app.folder('userData'), (error) => {
      console.error(error.message);
      platform.app.exit(1);
    });
const { definition, startTelemetry } = createPlenora(platform, {
  backend: `${PLENORA_BACKEND || local?.address}`.replace(/\/$/, ''),
  local,
  fetch,
  logInToDiscord: PLENORA_DISCORD_APP ? discordLogin(PLENORA_DISCORD_APP) : undefined,
  startCrashReporter,
  pages: join(import.meta.dirname, '../page'),
});
let isQuitting = false;
platform.app.onQuit(() => {
  isQuitting = true;
});
const started = start(platform, definition).catch((error) => {
  // The person closed the window, or quit, before everything stood.
  if (isQuitting || error instanceof LoadAborted) return;
  console.error(`The window can't be opened: ${error.message}`);
  platform.app.exit(1);
});
startTelemetry(started);
