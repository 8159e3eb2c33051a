/*
 * Checks that the person's settings reach programs started from here, by command line and by
 * environment, while the backend's address, which holds for this start only, stays behind.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { environment, startCommand } from '#app/platform/chromium/program.ts';

test('what starts the program again knows the settings of the person, and no others', () => {
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubEnv('PLENORA_BACKEND', 'http://127.0.0.1:4321');
  vi.stubEnv('PLENORA_SETTINGS', '{"PLENORA_DISCORD_APP":"7"}');

  expect(startCommand().slice(0, 2)).toEqual(['env', 'PLENORA_DISCORD_APP=7']);
  expect(environment()).toMatchObject({ PATH: process.env.PATH, PLENORA_DISCORD_APP: '7' });
  expect(environment()).not.toHaveProperty('PLENORA_BACKEND');
});
