import type { MenuEntry, Platform, ScreenSource } from '#app/platform/platform.ts';

export type ScreenPick =
  { status: 'picked'; source: ScreenSource } | { status: 'cancelled' } | { status: 'denied' };

/** A menu may close before it tells what was chosen in it. */
const CHOICE_MS = 200;

const DENIED: ScreenPick = { status: 'denied' };
const CANCELLED: ScreenPick = { status: 'cancelled' };

/** macOS alone keeps a list of who may see the screen. */
export const screenAccess = ({ app, desktop }: Platform) =>
  app.system === 'mac' ? desktop.screenAccess() : 'granted';

/** Asks the person which screen or window to share. */
export async function pickScreen(platform: Platform): Promise<ScreenPick> {
  const { desktop, time } = platform;
  if (['denied', 'restricted'].includes(screenAccess(platform))) return DENIED;

  if (desktop.pickScreen) {
    const source = await desktop.pickScreen();
    return source ? { status: 'picked', source } : CANCELLED;
  }

  // A system that can't list them gives nothing to choose from.
  const sources = await desktop.screenSources().catch(() => []);
  if (!sources.length) return DENIED;

  return new Promise((resolve) => {
    const entries: MenuEntry[] = [
      { kind: 'item', label: 'Share your screen or a window', enabled: false },
      { kind: 'separator' },
      ...sources.map(
        (source): MenuEntry => ({
          kind: 'item',
          label: source.name,
          run: () => resolve({ status: 'picked', source }),
        }),
      ),
    ];
    desktop.popUp(entries, () => time.after(CHOICE_MS, () => resolve(CANCELLED)));
  });
}
