/** The shell process. */
import { join } from 'node:path';
import { discordLogin } from '#app/discord-client.ts';
import { createChromiumPlatform } from '#app/platform/chromium/platform.ts';
import { LoadAborted } from '#app/platform/platform.ts';
import { createPlenora } from '#app/plenora.ts';
import { start } from '#app/runtime/main.ts';
import { startCrashReporter } from '#app/telemetry.ts';

const { PLENORA_BACKEND, PLENORA_DISCORD_APP } = process.env;
if (!PLENORA_BACKEND) throw new Error('The setting PLENORA_BACKEND has to name the backend');

// What nobody waits for may fail without ending the program, and a call with it.
process.on('unhandledRejection', (error) => console.error('[Plenora]', error));

const platform = createChromiumPlatform();
const { definition, startTelemetry } = createPlenora(platform, {
  backend: PLENORA_BACKEND.replace(/\/$/, ''),
  fetch,
  logInToDiscord: discordLogin(PLENORA_DISCORD_APP),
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
  console.error("[Plenora] the window can't be opened", error);
  platform.app.exit(1);
});
startTelemetry(started);
