/*
 * Starts the program with a stored theme on a display of its own, while the system's GTK theme
 * says the opposite, and samples the display's brightness until the window has settled. The stored
 * file and the sampling have to be in place before the start, or the first pictures would go
 * unseen.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import settings from '#app/stores/settings.store.ts';
import { openDisplay } from '#e2e/display.ts';
import { createHome, createProgram } from '#e2e/plenora.ts';

/** Its picture is looked at. */
const WHOLE = '--force-device-scale-factor=1';

test.each([
  { theme: 'dark', ground: 0x11, system: 'Adwaita' },
  { theme: 'light', ground: 0xf0, system: 'Adwaita:dark' },
] as const)(
  'a window is $theme from its first picture, whatever the system is',
  async ({ theme, ground, system }) => {
    const home = createHome();
    onTestFinished(home.remove);
    const pictures = createHome();
    onTestFinished(pictures.remove);
    const display = await openDisplay(pictures.folder);
    onTestFinished(display.close);
    const program = createProgram(home.folder, {
      DISPLAY: display.name,
      WAYLAND_DISPLAY: '',
      GTK_THEME: system,
    });
    // Vitest runs these in reverse order, so the program quits before its display closes and the
    // folders go.
    onTestFinished(async () => void (await program.quit()));
    mkdirSync(program.userData, { recursive: true });
    const stores = JSON.stringify({ settings: { ...settings.initial, theme } });
    writeFileSync(join(program.userData, 'stores.json'), stores);

    const seen = new Set<number | undefined>();
    const film = setInterval(() => seen.add(display.brightness()), 1000 / 60);
    onTestFinished(() => clearInterval(film));
    // Whoever connects to the page changes its theme.
    program.startAgain(WHOLE);
    await expect.poll(display.brightness).toBe(ground);
    clearInterval(film);

    // Before the window comes, the display is black.
    const bright = [...seen].flatMap((value) => (value ? value > 128 : []));
    // Zero and undefined drop out, the rest turns into true above 128: 0x11 is 17 and gives
    // {false}, 0xf0 is 240 and gives {true}. One sample of the other kind makes a set of two and
    // fails.
    expect(new Set(bright)).toEqual(new Set([theme === 'light']));
  },
);
