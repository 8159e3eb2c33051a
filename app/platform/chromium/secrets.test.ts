/*
 * Seals and unseals with the key of a folder, where a second instance on that folder plays the
 * next start, and checks the refusal when the system offers no key.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createSecrets } from '#app/platform/chromium/secrets.ts';

function testFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-secrets-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // This inner folder doesn't exist yet, so opening has to create it along with the key.
  return join(folder, 'data');
}

async function openStandIn(folder: string) {
  const secrets = createSecrets(
    () => folder,
    async () => undefined,
  );
  // Has to come before open, which picks the source of the key. Otherwise systemKey would be
  // asked, and its undefined leaves no key.
  secrets.switchToStandIn();
  await secrets.open();
  return secrets;
}

test('a folder keeps its own key, which nobody else can read', async () => {
  const folder = testFolder();
  const sealed = (await openStandIn(folder)).encrypt('sesame');

  expect(sealed.toString('latin1')).not.toContain('sesame');
  expect((await openStandIn(folder)).decrypt(sealed)).toBe('sesame');
  expect(statSync(join(folder, 'key')).mode & 0o777).toBe(0o600);

  const other = await openStandIn(testFolder());
  expect(() => other.decrypt(sealed)).toThrow();
  // A single flipped bit must make unsealing fail rather than give back another text.
  sealed[sealed.length - 1] = (sealed.at(-1) ?? 0) ^ 1;
  await expect(openStandIn(folder).then((same) => same.decrypt(sealed))).rejects.toThrow();
});

test('without a key store nothing is encrypted', async () => {
  const secrets = createSecrets(testFolder, async () => undefined);
  await secrets.open();

  expect(secrets.available()).toBe(false);
  expect(() => secrets.encrypt('sesame')).toThrow('no key store');
});
