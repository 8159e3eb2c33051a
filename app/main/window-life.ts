/** The main window from its creation to its end: colours, closing to the tray, links, crashes. */
import { createFewTimes } from '#app/few-times.ts';
import type { Platform, PlatformWindow } from '#app/platform/platform.ts';
import type { Shell } from '#app/shell.ts';
import type { Release } from '#common/releases.ts';

// The ground of the page, which comes a moment later.
const LIGHT = { color: '#f4f0eb', symbolColor: '#23201e', background: '#f4f0eb' };
const DARK = { color: '#121110', symbolColor: '#e9e7e5', background: '#121110' };
const TITLE_BAR_HEIGHT = 40;

const CRASHES = 3;
const CRASHES_MS = 60_000;

const WEB = /^https?:/;
/** Pages of the system's own settings, where a person lets the app use microphone and screen. */
const SYSTEM_SETTINGS = /^(x-apple\.systempreferences:|ms-settings:privacy-)/;

type Parts = {
  isQuitting(): boolean;
  recount(): void;
  openLink(url: string): void;
};

export function watchMainWindow(
  platform: Platform,
  shell: Shell,
  window: PlatformWindow,
  { isQuitting, recount, openLink }: Parts,
): Release {
  const { app, desktop, time } = platform;
  const colors = () => (desktop.dark() ? DARK : LIGHT);
  const mayReload = createFewTimes(CRASHES, CRASHES_MS, time.now);
  let stopTheme: Release = () => {};

  if (app.system !== 'mac') {
    const paint = () => {
      const { color, symbolColor } = colors();
      window.setTitleBarOverlay({ color, symbolColor, height: TITLE_BAR_HEIGHT });
    };
    window.setBackground(colors().background);
    paint();
    stopTheme = desktop.onTheme(paint);
  }

  let isLast = false;
  window.on('close', (request) => {
    if (isQuitting()) return;
    if (shell.settings.closeToTray) {
      request.hold();
      window.hide();
    }
    // Nothing would lead back to a program that goes on without a window, a tray and a dock.
    else isLast = app.system !== 'mac' && !shell.trayShown();
  });
  window.on('closed', () => {
    if (isLast) app.quit();
  });
  for (const event of ['show', 'hide', 'minimize', 'restore', 'focus'] as const) {
    window.on(event, recount);
  }

  shell.update({ fullscreen: window.fullscreen() });
  window.on('fullscreen', (fullscreen) => shell.update({ fullscreen }));
  window.on('navigated', (history) => shell.update(history));

  window.on('wanted', ({ url, newWindow }) => {
    if (WEB.test(url) || (newWindow && SYSTEM_SETTINGS.test(url))) desktop.openExternal(url);
    else if (newWindow) openLink(url);
  });

  window.on('gone', ({ reason }) => {
    shell.update({ voice: null });
    if ((reason === 'crashed' || reason === 'oom') && mayReload()) window.reload();
  });

  return () => {
    stopTheme();
    shell.update({ voice: null, canGoBack: false, canGoForward: false });
  };
}
