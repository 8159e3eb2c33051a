/** Starts the window's page, in this order. */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import '#storybook/src/styles.css';
import { rpc, tell } from '#app/runtime/client.ts';
import { accountBridge } from '#app/windows/main/account-bridge.ts';
import { createCommands } from '#app/windows/main/commands.ts';
import { startCrashReports } from '#app/windows/main/crash-reports.ts';
import { createDesktopBridge } from '#app/windows/main/desktop-bridge.ts';
import { Page } from '#app/windows/main/page.tsx';
import { isMac, markPlatform } from '#app/windows/main/platform.ts';
import { screenSource } from '#app/windows/main/screen-source.ts';
import { createSettingsSource } from '#app/windows/main/settings-source.ts';
import { setBridge } from '#src/desktop.tsx';
import { connect } from '#src/lib/backend/link.ts';
import { setBackendAddress } from '#storybook/src/lib/backend-address.ts';

markPlatform();
globalThis.getDisplayMediaSource = screenSource(rpc.app.pickScreen);

/**
 * The bridge and the page must share these two. The client listens through the bridge while the
 * page feeds in commands and links, so a second `commands` would keep them for nobody.
 */
const settings = createSettingsSource();
const commands = createCommands();
// Comes before the first drawing, so that the client finds its bridge in place.
setBridge(createDesktopBridge(settings, commands));

/**
 * Without an address from the shell nothing is connected, and the page goes on without a backend.
 */
async function connectBackend() {
  const answer = await rpc.shell.backend();
  if (!answer.ok) return;
  setBackendAddress(answer.value);
  connect(answer.value, accountBridge, rpc.shell.watchStream);
}
// Neither call is awaited, so a slow answer from the shell does not hold up the drawing below.
tell(connectBackend());
tell(startCrashReports());

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root"');
// At once: the shell speaks to the page as soon as it has loaded.
flushSync(() =>
  createRoot(root).render(<Page mac={isMac} settings={settings} commands={commands} />),
);
