/*
 * Runs the real crash reporting in a browser page and reads the finished events just before they
 * are sent. The first test leaves a name in the console and on a clicked button, the second enters
 * secrets and lets requests fail. Both then cause a crash and search the whole event as text, so a
 * leak in whatever field would show.
 */
import { captureException, getClient } from '@sentry/browser';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { createFakeShell } from '#app/testing/fake-shell.ts';
import { startCrashReports } from '#app/windows/main/crash-reports.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, type } from '#weftkit/testing/gestures.ts';

/** Has the page report a crash, and gives all that the report tells. */
async function crash(): Promise<string> {
  const reports: string[] = [];
  // The event is turned into text at once, with its breadcrumbs, which are what could carry
  // people's words.
  const release = getClient()?.on('beforeSendEvent', (event) =>
    reports.push(JSON.stringify(event)),
  );
  captureException(new Error('boom'));
  await expect.poll(() => reports).toHaveLength(1);
  // Takes the hook away again, so that a later crash does not land in this list.
  release?.();
  expect(reports[0]).toContain('boom');
  return reports.join();
}

/** Once for the page, as the program does. */
async function start() {
  // The client belongs to the page and outlives a test, so a second start would set up reporting
  // twice.
  if (getClient()) return;
  const shell = createFakeShell().install();
  shell.answers['shell.crashReports'] = () => ({
    dsn: `${location.protocol}//key@${location.host}/1`,
  });
  await startCrashReports();
}

test('a crash report names nothing that people clicked, or that went wrong for them', async () => {
  // Silences the warning in the test's output. It is replaced before the start, so reporting meets
  // the replaced function.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await start();
  console.warn('Ada is somewhere else');
  const button = document.createElement('button');
  button.ariaLabel = 'Message Ada Lovelace';
  button.textContent = 'Ada';
  document.body.append(button);
  onTestFinished(() => button.remove());
  await press(page.getByRole('button'));
  expect(await crash()).not.toContain('Ada');
});

test('a crash report tells none of the keys that were entered, whatever became of them', async () => {
  await start();
  const { backend, serverId } = await openWorkspace({ channels: ['water'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  openProjectSettings(groupId);
  await press(page.getByRole('tab', { name: 'Environment' }));
  await press(page.getByLabelText('Environment variables'));
  // The same word is entered here and as the secret's value below, so one search at the end covers
  // both.
  await type('KEY=sesame');
  await press(page.getByRole('button', { name: 'Add secret' }));
  await type('Tide table');
  const form = page.getByRole('form', { name: 'Add secret' });
  await form.getByLabelText('Allowed websites').fill('tides.example');
  await form.getByLabelText('Value').fill('sesame');
  for (const how of ['drop', { status: 500, code: 'NO' }] as const) {
    // Each fault is good for one request, which lets the last try after the loop succeed.
    await backend.misbehave({ to: 'projects.addSecret', how, times: 1 });
    await press(form.getByRole('button', { name: 'Add' }));
    await expect.element(form.getByRole('alert')).toBeVisible();
  }
  await press(form.getByRole('button', { name: 'Add' }));
  await expect.element(form).not.toBeInTheDocument();
  // It knows of the requests, and of none of their words.
  const told = await crash();
  // Leaving out clicks and console still keeps breadcrumbs of requests, and this proves that the
  // report has some. Otherwise the next check could pass on an empty trail.
  expect(told).toContain('projects.addSecret');
  expect(told).not.toContain('sesame');
  // Two of the three tries did it.
  const project = await rpc.projects.get({ groupId });
  expect(project?.secrets.map(({ name }) => name)).toEqual(['Tide table']);
});
