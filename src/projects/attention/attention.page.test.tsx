/*
 * Drives the inbox and the panels of a project in a browser page. The first test follows a
 * question from the inbox button to its answer box by keyboard, the second makes older attention
 * fail to load, and the third moves a thread into a project and out again. Some steps act as
 * another person or call the backend directly; the page is then expected to catch up, so its
 * checks wait instead of looking once.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

const SERVER_FAULT = { status: 503 };

test('what waits in projects is found from anywhere, and by keyboard alone', async () => {
  const { bob, serverId, idOf } = await openWorkspace();
  const groupId = idOf('Repair café, March');
  openPlace({ room: serverId, channelId: idOf('general') });
  const owner = (await rpc.projects.get({ groupId }))?.coordinatorId;
  const ticket = {
    groupId,
    recordKey: 'new',
    version: 0,
    title: 'New',
    detail: 'Which glue?',
    owner,
  };
  await bob.projects.save({ ...ticket, status: 'open' });

  const inbox = page.getByRole('button', { name: 'Inbox' });
  await expect.element(inbox.getByText('New project attention')).toBeInTheDocument();
  // The mention comes on top of the attention, and the label of the same button must then name
  // both.
  await bob.messages.send({ channelId: idOf('workshop'), text: 'Which glue, @ann?' });
  const both = inbox.getByText('New project attention and unread mentions');
  await expect.element(both).toBeInTheDocument();
  (await inbox.findElement()).focus();
  await pressKeys('Enter');
  await expect.element(page.getByRole('tab', { name: 'Mentions' })).toHaveFocus();
  // End leads from the tab of mentions to the last tab, which has to be the one with attention:
  // its items are looked for right after.
  await pressKeys('End');
  const opens = page.getByRole('button', { name: 'Open project question context' });
  // Both items must be there before the first is focused, or one that comes later could take its
  // place.
  await expect.poll(() => opens.elements()).toHaveLength(2);
  (await opens.first().findElement()).focus();
  // E marks the focused item seen. The label loses its attention part after this one mark, so the
  // other item must have been seen before: a single unseen item would keep it.
  await pressKeys('e');
  await expect
    .element(page.getByText('Marked seen. The unresolved item stays here.'))
    .toBeVisible();
  await expect.element(opens.first()).toHaveFocus();
  await expect.element(inbox.getByText('New project attention')).not.toBeInTheDocument();
  await expect.element(inbox.getByText('You were mentioned')).toBeInTheDocument();

  // J goes to the second item and K back to the first, so Enter opens the item that was just
  // marked.
  await pressKeys('j', 'k', 'Enter');
  await expect.element(page.getByRole('heading', { name: 'Which glue?', level: 2 })).toBeVisible();
  const answer = page.getByRole('region', { name: 'Question' }).getByRole('textbox');
  await expect.element(answer).toHaveFocus();
});

test('older attention that fails to load leaves what is there, and the way to more', async () => {
  // What the backend sends by itself can't be refused.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  // Registered before the workspace opens, so that the setting is taken away even if a later step
  // fails.
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  // Taken before the spy stands in its place: a call to window.fetch from inside the mock would
  // lead back into the mock.
  const { fetch } = window;
  const outside = vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    const reply = await fetch(address, options);
    if (!String(address).endsWith('/projects.attention')) return reply;
    const { limit } = JSON.parse(String(options?.body));
    // The first page asks for 30 items and passes; the second asks for 60 and is refused.
    if (limit > 30)
      return Response.json({ error: { code: 'BUSY', message: 'Later' } }, SERVER_FAULT);
    // Whatever the backend found, the reply says that there is more, so that the button for more
    // is shown.
    const { data } = await reply.json();
    return Response.json({ data: { ...data, more: true } });
  });
  onTestFinished(() => outside.mockRestore());
  await openWorkspace();
  await press(page.getByRole('button', { name: 'Inbox' }));
  await press(page.getByRole('tab', { name: 'Attention' }));
  const more = page.getByRole('button', { name: 'Load more attention' });
  await press(more);
  await expect.element(notice(/^Later$/)).toBeVisible();
  // The failed page is given up and the list goes back to the one before, so the button can be
  // pressed again and the item still stands.
  await expect.element(more).toBeEnabled();
  const item = page.getByRole('button', { name: 'Open project question context' });
  await expect.element(item).toBeVisible();
});

test('a thread moves into a project and back, and stands in its panel there', async () => {
  const { serverId, idOf } = await openWorkspace();
  const [channelId, groupId] = [idOf('general'), idOf('Repair café, March')];
  const messageId = await rpc.messages.send({ channelId, text: 'A bench for two' });
  const thread = await rpc.threads.create({ messageId });
  openPlace({ room: serverId, channelId, thread });
  await press(page.getByRole('button', { name: 'Add to project' }));
  await press(page.getByRole('menuitem', { name: 'Repair café, March' }));
  await expect.element(notice('Thread added to Repair café, March')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Remove from project' })).toBeVisible();

  // The same thread, now opened at the project's channel instead of its own: it must stand in the
  // project's panel and not in the usual one for threads.
  openPlace({ room: serverId, channelId: groupId, thread });
  const work = page.getByRole('region', { name: 'Project work' });
  await expect
    .element(work.getByRole('heading', { name: 'A bench for two' }).first())
    .toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Thread' })).not.toBeInTheDocument();

  openPlace({ room: serverId, channelId, thread });
  await press(page.getByRole('button', { name: 'Remove from project' }));
  await expect.element(page.getByRole('button', { name: 'Add to project' })).toBeVisible();
});
