/*
 * Builds a small menu for Linux, then checks which combinations `menuKeys` keeps and what pressing
 * each one runs.
 */
import { expect, test, vi } from 'vitest';
import { menuKeys } from '#app/platform/chromium/menu-keys.ts';
import type { MenuEntry } from '#app/platform/platform.ts';

test('the menu is heard by its keys, as far as it claims them', () => {
  const run = vi.fn();
  const item = (accelerator: string, more = {}): MenuEntry => ({
    kind: 'item',
    label: accelerator,
    accelerator,
    // Reports its own accelerator, so the recorded calls tell which entries ran and in what order.
    run: () => run(accelerator),
    ...more,
  });
  const quit = vi.fn();
  const keys = menuKeys(
    [
      { kind: 'menu', label: 'File', entries: [{ kind: 'standard', role: 'quit' }] },
      item('CmdOrCtrl+Alt+D'),
      item('CmdOrCtrl+,'),
      item('CmdOrCtrl+K', { registerAccelerator: false }),
      item('Alt+F5', { enabled: false }),
      item('Alt+F6', { visible: false }),
      item('CmdOrCtrl+Nonsense'),
    ],
    'linux',
    quit,
  );

  // A map keeps the order of insertion, so the nested quit entry comes first. Unregistered,
  // invisible and unparsable entries claim no key.
  expect([...keys.keys()]).toEqual(['ctrl+KeyQ', 'ctrl+alt+KeyD', 'ctrl+Comma', 'alt+F5']);
  // `alt+F5` is pressed too, but its entry is disabled, so `run` gets two calls for four keys.
  for (const press of keys.values()) press();
  expect(quit).toHaveBeenCalledOnce();
  expect(run.mock.calls).toEqual([['CmdOrCtrl+Alt+D'], ['CmdOrCtrl+,']]);
});
