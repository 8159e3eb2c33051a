import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { readRepositoryLink, rememberRepositoryLink } from '#src/github/repository-link.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { chatSource } from '#src/new-project/chat-source.ts';
import { startProject } from '#src/new-project/new-project.tsx';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string | RegExp) => page.getByRole('textbox', { name });

/** As somebody does in the browser that was opened. */
async function connectInBrowser(fields: Record<string, string>) {
  const opened = vi.mocked(window.open).mock.calls.at(-1)?.[0];
  await fetch(String(opened), { method: 'POST', body: new URLSearchParams(fields) });
}

test('a draft outlasts its dialog and the way to GitHub, and lost answers make one project that is linked', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null);
  const { backend, ann, serverId } = await openWorkspace({ channels: ['lobby'] });
  await press(button('New project'));
  await expect.element(field('Project name')).toHaveFocus();
  await type('A boat');
  await press(field(/^Goal/));
  await type('It floats');
  await pressKeys('Escape');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await press(button('New project'));
  await press(page.getByRole('tab', { name: 'From GitHub' }));
  await press(button('Open Server settings'));
  await press(button('Connect'));
  await press(button('Connect GitHub'));
  await expect.element(page.getByText('Waiting for GitHub authorization…')).toBeVisible();
  await connectInBrowser({ organization: 'rowing-club', repository: 'boat' });
  await expect.element(page.getByText('rowing-club · All repositories')).toBeVisible();
  await press(button('Done'));
  await expect.element(button('Done')).not.toBeInTheDocument();
  await pressKeys('Escape');

  await press(button('Select rowing-club/boat'));
  await press(button('Change'));
  const chosen = button('Select rowing-club/boat');
  await expect.element(chosen).toHaveAttribute('aria-pressed', 'true');
  await press(chosen);
  await expect.element(field('Project name')).toHaveValue('A boat');
  await expect.element(field(/^Goal/)).toHaveValue('It floats');
  await backend.misbehave({ to: 'projects.create', how: 'drop', times: 1 });
  const refused = { status: 500, code: 'NO' };
  await backend.misbehave({ to: 'github.selectRepository', how: refused, times: 1 });
  await press(button('Create project'));
  await expect.element(page.getByText(/^Couldn’t create the project/)).toBeVisible();
  await press(button('Create project'));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await press(button('Retry linking'));
  await expect.element(button('Retry linking')).not.toBeInTheDocument();
  const detail = await rpc.servers.get({ serverId });
  const made = detail?.channels.filter(({ bot_project }) => bot_project) ?? [];
  expect(made.map(({ name }) => name)).toEqual(['A boat']);
  const project = () => rpc.projects.get({ groupId: made[0]?._id ?? '' });
  await expect.poll(project).toMatchObject({
    purpose: 'It floats',
    repository: { full_name: 'rowing-club/boat', current: true },
  });

  // What another window has left doesn't pass for a failure once somebody unlinks it.
  const [me, groupId] = [ann.id, made[0]?._id ?? ''];
  rememberRepositoryLink(me, groupId, { id: 1, fullName: 'a/b', private: true, page: 1 });
  await expect.poll(() => readRepositoryLink(me, groupId)).toBeUndefined();

  // It was made: the next one begins afresh.
  await press(button('New project'));
  await expect.element(field('Project name')).toHaveValue('');
});

test('what was written of a project is offered when its server is gone', async () => {
  const { serverId } = await openWorkspace({ channels: ['lobby'] });
  await press(button('New project'));
  await press(field(/^Goal/));
  await type('It floats');
  await rpc.servers.remove({ serverId });
  // It would lie over what the next ones press.
  onTestFinished(() => void toast.dismiss());
  await expect.element(button('Copy what you wrote')).toBeVisible();
});

test('members aren’t sent to settings that they may not see, also while nothing loads', async () => {
  const { backend } = await openWorkspace();
  await backend.misbehave({ to: 'servers.get', how: { status: 503, code: 'BUSY' } });
  await press(button('New project'));
  await press(page.getByRole('tab', { name: 'From GitHub' }));
  await expect.element(page.getByText('Administrator access needed')).toBeVisible();
  expect(button('Open Server settings').query()).toBeNull();
});

test('whoever starts a project from a conversation is led to the settings of the server they chose', async () => {
  const { serverId, bob, ann } = await openWorkspace({ channels: ['lobby'] });
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId: dmId, text: 'A boat?' });
  openPlace({ room: `dm:${dmId}` });
  await expect.poll(() => getPlace().dm?.id).toBe(dmId);
  startProject(chatSource({ channelId: dmId, name: 'bob', dm: 'person' }));
  await press(page.getByRole('combobox', { name: 'Server' }));
  await press(page.getByRole('option', { name: 'Rowing' }));
  await press(page.getByRole('tab', { name: 'From GitHub' }));
  await press(button('Open Server settings'));
  await expect.element(button('Connect')).toBeVisible();
  expect(getPlace().server?._id).toBe(serverId);
});

test('a conversation offers no new project to somebody without any server to make it in', async () => {
  const { serverId, bob, ann } = await openWorkspace();
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId: dmId, text: 'A boat?' });
  openPlace({ room: `dm:${dmId}` });
  await expect.poll(() => getPlace().dm?.id).toBe(dmId);
  const openMenu = async () => {
    await press(button('Chat options'));
    await press(page.getByRole('menuitem', { name: 'Continue in project' }));
  };
  const start = page.getByRole('menuitem', { name: 'Continue as new project' });
  await openMenu();
  await expect.element(start).toBeVisible();
  await rpc.members.remove({ serverId, memberId: ann.id });
  await expect.element(page.getByText('No projects yet')).toBeVisible();
  await expect.element(start).not.toBeInTheDocument();
});

test('whoever may make projects in no server hears so before they describe one', async () => {
  const { serverId, bob, ann } = await openWorkspace({ channels: ['lobby'] });
  const others = (await rpc.servers.list()).filter(({ _id }) => _id !== serverId);
  for (const { _id } of others) await rpc.members.remove({ serverId: _id, memberId: ann.id });
  const { url = '' } = await rpc.seats.checkout({ serverId, plan: 'business' });
  await fetch(url, { method: 'POST', mode: 'no-cors' });
  await rpc.seats.take({ serverId, memberId: ann.id });
  const dmId = await bob.dms.open({ userId: ann.id });
  await expect.poll(() => getPlace().servers).toHaveLength(1);
  startProject(chatSource({ channelId: dmId, name: 'bob', dm: 'person' }));
  await expect.element(notice(/^You can’t make projects in any/)).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a chat is handed to a project once a minute, however often it is pressed', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  onTestFinished(() => void vi.useRealTimers());
  const { serverId, idOf } = await openWorkspace({ channels: ['lobby'] });
  const purpose = 'Boats';
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boats', purpose });
  const channelId = idOf('lobby');
  await rpc.messages.send({ channelId, text: '- Buy a rope' });
  for (let turn = 0; turn < 2; turn++) {
    openPlace({ room: serverId, channelId });
    await expect.element(page.getByRole('heading', { name: 'Welcome to #lobby' })).toBeVisible();
    await press(button('Channel options'));
    await press(page.getByRole('menuitem', { name: 'Continue in project' }));
    await press(page.getByRole('menuitem', { name: 'Boats' }));
    await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();
  }
  const titles = async () =>
    (await rpc.projects.get({ groupId }))?.records.map(({ title }) => title);
  await expect.poll(titles).toEqual(['Buy a rope']);
  const sent = await rpc.messages.list({ channelId: groupId, limit: 50 });
  expect(sent?.messages.filter(({ text }) => text?.startsWith('Pick up from #lobby'))).toHaveLength(
    1,
  );
});
