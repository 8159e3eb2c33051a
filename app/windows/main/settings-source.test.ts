/*
 * Tests how the page's copy of the settings keeps up with the shell's record while both change.
 * `watch` waits for the loading to end, collects each record that watchers hear, and picks the
 * writes out of the shell's calls.
 */
import { expect, test } from 'vitest';
import { settle } from '#app/platform/memory/time.ts';
import { stores } from '#app/stores/index.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import { createFakeShell } from '#app/testing/fake-shell.ts';
import { createSettingsSource } from '#app/windows/main/settings-source.ts';

async function watch(shell = createFakeShell().install()) {
  const source = createSettingsSource();
  const seen: Settings[] = [];
  source.watch((settings) => seen.push(settings));
  // Ends on failure as well as on success, since one test loads a broken record on purpose.
  await expect.poll(source.load.get).not.toBe('loading');
  return {
    shell,
    source,
    seen,
    writes: () => shell.calls.filter(([path]) => path === 'app.setStore'),
  };
}

test('changes in quick succession survive, also when an older record arrives between them', async () => {
  const { shell, source, seen } = await watch();
  const waiting: (() => void)[] = [];
  let stored: unknown;
  shell.answers['app.setStore'] = (input) => {
    stored = (input as { value: unknown }).value;
    // The writes stay unanswered until the end, so the records below arrive while changes are
    // still under way.
    return new Promise<void>((resolve) => waiting.push(resolve));
  };

  source.save({ theme: 'dark' });
  // This record knows nothing of the dark theme just saved, and must not undo it.
  shell.set('settings', { ...stores.settings.initial, soundVolume: 10 });
  source.save({ showMembers: false });
  shell.set('settings', { ...stores.settings.initial, theme: 'dark' });
  source.save({ reduceMotion: true });

  const all = { theme: 'dark', showMembers: false, reduceMotion: true };
  // The last write carries all three changes, though each was saved alone and no write has been
  // answered.
  expect(stored).toMatchObject(all);
  expect(seen.at(-1)).toMatchObject({ theme: 'dark', showMembers: false });
  for (const answer of waiting) answer();
});

test('a refused change does not spoil the next one', async () => {
  const { shell, source, writes } = await watch();
  const accept = shell.answers['app.setStore'];
  shell.answers['app.setStore'] = () => {
    throw new Error('invalid');
  };
  source.save({ soundVolume: 900 });
  // Lets the refusal come back before the next change is made.
  await settle();
  if (accept) shell.answers['app.setStore'] = accept;
  source.save({ theme: 'dark' });
  // The refused 900 is gone from the next write, which holds 60 again beside the new theme.
  expect(writes().at(-1)?.[1]).toMatchObject({ value: { soundVolume: 60, theme: 'dark' } });
});

test('an invalid record ends the loading as failed, a later one is dropped', async () => {
  const broken = createFakeShell().install();
  broken.set('settings', { theme: 'pink' });
  const first = await watch(broken);
  expect(first.source.load.get()).toBe('failed');
  // With no valid record to build on, a save must not write: it would replace what is stored.
  first.source.save({ theme: 'dark' });
  expect(first.writes()).toEqual([]);

  const { shell, source, seen } = await watch();
  shell.set('settings', { theme: 'pink' });
  expect(source.load.get()).toBe('ready');
  // The one entry is the first, valid record; watchers hear nothing of the broken one.
  expect(seen).toHaveLength(1);
});
