/*
 * Checks how findChromium chooses: along PATH it skips a folder of the right name, while a folder
 * that PLENORA_CHROMIUM names is refused with an error.
 */
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { testFolder } from '#app/testing/launch.ts';
import { findChromium } from '#scripts/setup.mjs';

test('a folder that is named like Chromium is passed over', () => {
  onTestFinished(() => void vi.unstubAllEnvs());
  const [folder, programs] = [testFolder(), testFolder()];
  mkdirSync(join(folder, 'chromium'));
  const program = join(programs, 'chromium');
  writeFileSync(program, '');
  chmodSync(program, 0o755);

  vi.stubEnv('PLENORA_CHROMIUM', '');
  // The folder comes first, so a search by name alone would stop at it.
  vi.stubEnv('PATH', [folder, programs].join(delimiter));
  expect(findChromium()).toBe(program);
  vi.stubEnv('PLENORA_CHROMIUM', join(folder, 'chromium'));
  expect(findChromium).toThrow("can't be run");
});
