/*
 * Drives the schedules dialog in a browser, against a backend that can drop or hold calls and let
 * time pass. One test follows a request from the form through a failed try to its reply; the other
 * compares the dialog's height before and after its data arrives.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSchedules } from '#src/schedules/group-schedules.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

test('a request is made once, whatever happens to its answer, and leads to its reply', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['water'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  await expect.element(page.getByText('Boat').first()).toBeVisible();
  const dialog = page.getByRole('dialog');
  openSchedules(groupId);
  await press(dialog.getByLabelText('Bot'));
  await expect.element(page.getByRole('option').first()).toBeVisible();
  // Home goes to the first option, so the test needn't know the bot's name.
  await pressKeys('Home', 'Enter');
  await press(dialog.getByLabelText('Request', { exact: true }));
  await type('Suggest new oars');
  await dialog.getByLabelText('Time zone').fill('UTC');
  const when = dialog.getByLabelText('Date and time');
  // A time in the past must both show its message and block the button.
  await when.fill('2020-01-01T10:00');
  await expect.element(dialog.getByText('Choose a future date and time.')).toBeVisible();
  const submit = dialog.getByRole('button', { name: 'Schedule request' });
  await expect.element(submit).toBeDisabled();

  // One hour ahead, in UTC like the zone filled in above. Cutting to 16 characters drops seconds
  // and zone, as in 2020-01-01T10:00.
  const local = new Date(Date.now() + 3_600_000).toISOString().slice(0, 16);
  await when.fill(local);
  await expect.element(dialog.getByText(`Runs once: ${local}+00:00[UTC]`)).toBeVisible();
  // Only one call is dropped: the first press ends in an error and the second goes through.
  await backend.misbehave({ to: 'groups.schedule', how: 'drop', times: 1 });
  await press(submit);
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Check your connection');

  // Closing loses nothing, and the second try is the same request.
  await pressKeys('Escape');
  await expect.element(dialog).not.toBeInTheDocument();
  openSchedules(groupId);
  await press(submit);
  await expect.element(dialog.getByText('Request saved.')).toBeVisible();
  const history = dialog.getByRole('list', { name: 'Pending and recent requests' });
  // Two entries here would mean that the second try had made another request.
  await expect.poll(() => history.getByRole('listitem').elements()).toHaveLength(1);

  // The same hour by which the request lies ahead, so it falls due and gets a reply.
  await backend.passTime(3_600_000);
  await press(history.getByRole('button', { name: 'Open reply' }));
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(page.getByText('Start it whenever you like.').first()).toBeVisible();
  await expect.poll(() => location.hash).toContain(groupId);
});

test('the dialog is as high before its form comes, so that its buttons stay under the pointer', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['water'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  await expect.element(page.getByText('Boat').first()).toBeVisible();
  const dialog = page.getByRole('dialog');
  const height = () => (dialog.element() as HTMLElement).offsetHeight;
  // Must come before the dialog opens, or the data could arrive before the loading height is
  // measured.
  await backend.misbehave({ to: 'groups.schedules', how: 'hold' });
  openSchedules(groupId);
  await expect.element(dialog.getByText('Loading scheduled requests…')).toBeVisible();
  const early = height();

  await backend.behave();
  await expect.element(dialog.getByLabelText('Bot')).toBeVisible();
  // Leaves room for a few pixels of difference, but not for a leap.
  expect(Math.abs(height() - early)).toBeLessThan(10);
});
