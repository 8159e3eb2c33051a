/*
 * Runs the choice of the profile's folder and its preparation against real files and links, since
 * what counts is what lies on the disk afterwards. Several cases call prepareProfile again on the
 * same folder, as later starts would, and change it in between.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { prepareProfile, profileIn } from '#app/platform/chromium/profile.ts';
import { testFolder } from '#app/testing/launch.ts';

// The limit is 16,000,000 free bytes: 1e9 stays on the disk, 0 moves to memory. An empty variable
// counts as no memory, so even a full disk is used then.
test.each([
  { disk: 'with room', free: 1e9, memory: '/run/user/1', profile: '/data/chromium' },
  { disk: 'that is full', free: 0, memory: '/run/user/1', profile: '/run/user/1/plenora/data' },
  { disk: 'that is all there is', free: 0, memory: '', profile: '/data/chromium' },
])('on a disk $disk the profile is in $profile', ({ free, memory, profile }) => {
  vi.stubEnv('XDG_RUNTIME_DIR', memory);
  expect(profileIn('/data', free)).toBe(profile);
  vi.unstubAllEnvs();
});

test('a lock from before the computer got its name is removed, and no other', () => {
  const profile = testFolder();
  const lock = join(profile, 'SingletonLock');
  // The lock is a link whose target doesn't exist. existsSync would follow it and always answer
  // false, so the folder's names are read.
  const locks = () => readdirSync(profile).includes('SingletonLock');

  symlinkSync(`${hostname()}-4242`, lock);
  prepareProfile(profile);
  expect(locks()).toBe(true);
  rmSync(lock);
  // Without its process number this leaves "its-old-name", which isn't this computer's name.
  symlinkSync('its-old-name-4242', lock);
  prepareProfile(profile);
  expect(locks()).toBe(false);
});

// /proc exists but isn't tmpfs, so it's treated like having no folder at all.
test.runIf(process.platform === 'linux').each([
  { memory: 'none', folder: () => '', keeps: false },
  { memory: 'none that is memory', folder: () => '/proc', keeps: false },
  { memory: 'some', folder: () => mkdtempSync('/dev/shm/plenora-'), keeps: true },
])('with $memory for it, nothing of what stood in fields is left on the disk', (desktop) => {
  const memory = desktop.folder();
  vi.stubEnv('XDG_RUNTIME_DIR', memory);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    if (desktop.keeps) rmSync(memory, { recursive: true });
  });
  for (const name of ['Sessions', 'Sessions_Encrypted']) {
    const profile = testFolder();
    const sessions = join(profile, 'Default', name);
    mkdirSync(sessions, { recursive: true });
    for (let start = 0; start < 2; start++) {
      // Without memory, the first start leaves a plain file in the folder's place, and nothing
      // could be written beneath it in the second round.
      if (!start || desktop.keeps) writeFileSync(join(sessions, 'Tabs_1'), 'what somebody wrote');
      prepareProfile(profile);
      expect(existsSync(join(sessions, 'Tabs_1'))).toBe(false);
    }
    expect(statSync(sessions).isDirectory()).toBe(desktop.keeps);
    expect(realpathSync(sessions).startsWith(profile)).toBe(!desktop.keeps);
  }
});

test('our preferences hold at each start, beside those that Chromium keeps itself', () => {
  const profile = testFolder();
  const file = join(profile, 'Default', 'Preferences');
  const read = () => JSON.parse(readFileSync(file, 'utf8'));
  prepareProfile(profile);
  const ours = read();
  expect(ours).toMatchObject({ download: { prompt_for_download: true } });

  // Merged one level deep: zoom and download.last stay, while translate.enabled goes back to
  // false.
  writeFileSync(file, '{"download":{"last":"/home"},"zoom":2,"translate":{"enabled":true}}');
  prepareProfile(profile);
  expect(read()).toEqual({ ...ours, zoom: 2, download: { ...ours.download, last: '/home' } });

  writeFileSync(file, '{"cut');
  prepareProfile(profile);
  expect(readFileSync(file, 'utf8')).toBe('{"cut');
});

test('a profile that nobody can write to is named', () => {
  const profile = join(testFolder(), 'chromium');
  // A file where the folder belongs makes mkdirSync fail, whatever rights the user has.
  writeFileSync(profile, '');
  expect(() => prepareProfile(profile)).toThrow(`can't write to its folder ${profile}`);
});
