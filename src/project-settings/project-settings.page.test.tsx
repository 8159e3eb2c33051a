import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/** A project of Ann's own server, which Bob is in. */
async function openSettingsOf(purpose = 'A boat') {
  const workspace = await openWorkspace({ channels: ['water'] });
  const { serverId } = workspace;
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose });
  openProjectSettings(groupId);
  await expect.element(page.getByLabelText('Goal')).toBeVisible();
  const read = async () => {
    const project = await rpc.projects.get({ groupId });
    if (!project) throw new Error('No project');
    return project;
  };
  return { ...workspace, groupId, read };
}

test('what is typed stays through refusals, changes of others and closing', async () => {
  const { backend, bob, groupId, read } = await openSettingsOf();
  const instructions = page.getByLabelText('Project instructions');
  await press(instructions);
  await type('Sand with the grain');
  await bob.projects.context({ groupId, instructions: 'Use glue', expectedEpoch: 0 });
  await expect.element(page.getByText('Last changed by bob')).toBeVisible();
  await expect.element(instructions).toHaveValue('Sand with the grain');

  // Closing waits for the save, and stays for what went wrong.
  const close = page.getByRole('button', { name: 'Close' });
  await press(close);
  await expect.element(page.getByText('Your text is kept.')).toBeVisible();
  expect((await read()).instructions).toBe('Use glue');
  await expect.element(instructions).toHaveValue('Sand with the grain');

  await backend.misbehave({ to: 'projects.context', how: 'hold', times: 1 });
  await press(instructions);
  await pressKeys('End');
  await type('.');
  await press(close);
  await expect.element(page.getByText('Saving…')).toBeVisible();
  await backend.behave();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect((await read()).instructions).toBe('Sand with the grain.');
});

test('escape asks before long texts go, and an emptied name comes back', async () => {
  const { read } = await openSettingsOf();
  const goal = page.getByLabelText('Goal');
  await press(goal);
  await pressKeys('End');
  await type(' with oars');
  await pressKeys('Escape');
  await expect.element(page.getByText('Discard your changes to goal?')).toBeVisible();
  await press(page.getByRole('button', { name: 'Keep editing' }));
  await expect.element(goal).toHaveFocus();
  await pressKeys('Escape');
  await press(page.getByRole('button', { name: 'Discard' }));
  await expect.element(goal).toHaveValue('A boat');

  const name = page.getByLabelText('Name', { exact: true });
  await name.fill('');
  await pressKeys('Enter');
  await expect.element(name).toHaveValue('Boat');
  expect((await read()).purpose).toBe('A boat');
});

test('a key that was entered is never seen again, and the first connector brings an environment', async () => {
  const { read } = await openSettingsOf();
  await press(page.getByRole('tab', { name: 'Environment' }));
  await press(page.getByRole('button', { name: 'Add secret' }));
  await type('Tide table');
  const form = page.getByRole('form', { name: 'Add secret' });
  await form.getByLabelText('Allowed websites').fill('https://API.tides.example/v1, two words!');
  await form.getByLabelText('Value').fill('sesame');
  await press(form.getByRole('button', { name: 'Add' }));
  await expect.element(page.getByText('words! isn’t a host')).toBeVisible();
  await form.getByLabelText('Allowed websites').fill('https://API.tides.example/v1');
  await press(form.getByRole('button', { name: 'Add' }));
  const secrets = page.getByRole('list', { name: 'Network secrets' });
  await expect.element(secrets).toHaveTextContent('api.tides.example · Authorization: Bearer …');
  await expect.element(form).not.toBeInTheDocument();
  expect(document.body.innerHTML.includes('sesame')).toBe(false);
  expect(JSON.stringify([await read(), { ...localStorage }])).not.toContain('sesame');

  await press(page.getByRole('tab', { name: 'Plugins & connectors' }));
  await press(page.getByRole('button', { name: 'Add connector' }));
  await press(page.getByRole('button', { name: 'Add Tool list' }));
  await expect.element(page.getByText('run with the Boat environment')).toBeVisible();
  expect(await read()).toMatchObject({
    environmentRef: { name: 'Boat' },
    secrets: [{ name: 'Tide table' }],
  });
});
