import { captureException, getClient } from '@sentry/browser';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { createFakeShell } from '#app/testing/fake-shell.ts';
import { startCrashReports } from '#app/windows/main/crash-reports.ts';

test('a crash report names nothing that people clicked', async () => {
  const shell = createFakeShell().install();
  shell.answers['shell.crashReports'] = () => ({
    dsn: `${location.protocol}//key@${location.host}/1`,
  });
  await startCrashReports();
  const reports: string[] = [];
  getClient()?.on('beforeSendEvent', (event) => reports.push(JSON.stringify(event)));

  const button = document.createElement('button');
  button.ariaLabel = 'Message Ada Lovelace';
  document.body.append(button);
  onTestFinished(() => button.remove());
  await page.getByRole('button').click();
  captureException(new Error('boom'));

  await expect.poll(() => reports).toHaveLength(1);
  expect(reports[0]).toContain('boom');
  expect(reports[0]).not.toContain('Ada');
});
