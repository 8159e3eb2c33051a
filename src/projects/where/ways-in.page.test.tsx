/*
 * Drives a real page through the ways that lead into a project: a card in a message, an address, a
 * thread just made, and something that waits for the person. Each test opens the project page,
 * goes somewhere, and checks the heading or the notice that shows there. Where the age of the
 * project's answer matters, the test turns off unasked updates before the page opens, then holds
 * 'projects.get' until it wants the answer in.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import type { AttentionKind, ProjectRecord } from '#backend/records/project.ts';
import { go } from '#src/address.ts';
import { live } from '#src/lib/backend/link.ts';
import { button, openProjectPage } from '#src/projects/testing/open-project.ts';
import { getProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { land } from '#src/projects/where/where.ts';
import { notice } from '#src/testing/notice.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { pullRecord } from '#storybook/widgets/pull-request.ts';
import { press } from '#weftkit/testing/gestures.ts';

const work = () => page.getByRole('region', { name: 'Project work' });
/**
 * The exact match keeps out longer titles that contain the name, and the first is taken in case
 * several headings carry it.
 */
const heading = (name: string) => work().getByRole('heading', { name, exact: true }).first();
/** What the backend sends by itself can't be held back. */
function sendNothingUnasked() {
  localStorage.setItem('plenora.sync.live.queries', 'off');
  // Runs when the test fails too, so the setting doesn't reach the tests after it.
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
}

const GONE = 'This chat is no longer available.';

test('a card that a message names leads to its ticket, and says so once it is gone', async () => {
  const { bob, serverId, idOf, ticket } = await openProjectPage();
  const channelId = idOf('general');
  const { id } = await ticket('Umbrellas');
  // The label Rain differs from the title Umbrellas, so a button called Umbrellas shows that the
  // card was looked up by its id. No ticket was made for the other id.
  const text = `[Rain](card:${id}) and [Snow](card:melted)`;
  await bob.messages.send({ channelId, text });
  openPlace({ room: serverId, channelId });
  // It goes by the name that it has now.
  await press(button('Umbrellas'));
  await expect.element(heading('Umbrellas')).toBeVisible();

  // One step has to lead from the ticket to the message again, which it couldn't if the ticket had
  // pushed a history entry on top of the one that opened the project.
  history.back();
  await press(button('Snow'));
  await expect.element(notice('That card isn’t there any more')).toBeVisible();
  // The message is still there, so the card that is gone led nowhere.
  await expect.element(button('Umbrellas')).toBeVisible();
});

test('a link from outside leads to the thread that it names, and one that is gone says so', async () => {
  const { serverId, groupId, idOf, read } = await openProjectPage();
  const parts = (await read()).threads.find(({ name }) => name.includes('Parts we need'));
  openPlace({ room: serverId, channelId: idOf('general') });
  const follow = (thread = '') => go(`/channels/${serverId}/${groupId}?thread=${thread}`);
  follow(parts?.id);
  await expect.element(heading('Parts we need in stock')).toBeVisible();
  follow('threads.melted');
  await expect.element(work().getByText(GONE)).toBeVisible();
  // The same page follows a good link after a bad one, so the notice must not outlast the thread
  // that it was about.
  follow(parts?.id);
  await expect.element(heading('Parts we need in stock')).toBeVisible();
});

test('a thread that is newer than what is known of its project is never told to be gone', async () => {
  sendNothingUnasked();
  const { backend, bob, serverId, groupId } = await openProjectPage();
  const messageId = await bob.messages.send({ channelId: groupId, text: 'A new lamp' });
  // The order matters: the thread is made while answers are held, so what the page knows of the
  // project can't contain it yet.
  await backend.misbehave({ to: 'projects.get', how: 'hold' });
  const thread = await bob.threads.create({ messageId });
  openPlace({ room: serverId, channelId: groupId, thread });
  await expect.element(button('Back to threads')).toBeVisible();
  // Looks once, at this moment, while the chat is open and the answer is still held. Waiting here
  // would prove nothing about the time before the answer.
  expect(work().getByText(GONE).query()).toBeNull();
  await backend.behave();
  await expect.element(heading('A new lamp')).toBeVisible();
});

test('no tab of a project goes or moves along once it is known what the project has', async () => {
  sendNothingUnasked();
  const { backend, serverId, idOf } = await openProjectPage();
  const names = () =>
    page
      .getByRole('tab')
      .elements()
      .map((each) => each.textContent);
  // Held only after the first project has opened, so that the second one stays at loading.
  await backend.misbehave({ to: 'projects.get', how: 'hold' });
  openPlace({ room: serverId, channelId: idOf('Cold frame for the yard') });
  await expect.element(page.getByText('Loading project…')).toBeVisible();
  const early = names();

  await backend.behave();
  await expect.element(page.getByText('Loading project…')).not.toBeInTheDocument();
  // Tabs may be added at the end, but the early ones keep name and order: after A, B the list A,
  // B, C passes and A, C, B fails.
  expect(names().slice(0, early.length)).toEqual(early);
});

test('whoever comes for a pull request, or a comment on it, hears that it is gone', async () => {
  sendNothingUnasked();
  const { backend, serverId: room, groupId } = await openProjectPage();
  const pull: ProjectRecord = {
    ...pullRecord(Date.now()),
    ...{ key: 'frame', kind: 'pull_request', title: 'Frame', detail: '', status: 'open' },
    ...{ by: 'ink', at: 1, reviews: [], responses: [] },
  };
  // Waits for the first answer to be drawn before the next ones are held, since the update below
  // adds to a project and gives nothing without one.
  await expect.element(button(/^Open thread/)).toBeVisible();
  // No newer answer takes the pull request away.
  await backend.misbehave({ to: 'projects.get', how: 'hold' });
  live.update('projects.get', (project) => {
    return project && { ...project, records: [...project.records, pull] };
  });
  const come = (kind: AttentionKind, more: { recordUrl?: string; commentId?: string }) => {
    const { data } = getProject(groupId);
    if (!data) throw new Error('No project');
    const { id: recordId, url = '' } = pull;
    // What a caller passes in `more` comes last, so its address replaces that of the pull request.
    const target = { room, groupId, kind, recordId, recordUrl: url, ...more };
    moveIn(groupId, (where) => land(where, target, data));
  };
  const lost = work().getByRole('region', { name: 'Review comment unavailable' });

  come('pr_comment', { commentId: '41' });
  // The heading is awaited first, because the notice would also be absent from a page that hasn't
  // drawn the pull request yet.
  await expect.element(heading('Frame')).toBeVisible();
  await expect.element(lost).not.toBeInTheDocument();
  come('pr_comment', { commentId: '42' });
  await expect.element(lost).toBeVisible();
  await expect.element(heading('Frame')).toBeVisible();
  const unavailable = work().getByRole('region', { name: 'Pull request unavailable' });
  // Looks before it lands again, so the poll ends on a landing that already has the focus. Each
  // further landing counts `turn` up, which makes it a new one though the target is the same.
  const comeWithoutFocus = () => {
    const focused = document.activeElement as HTMLElement;
    if (focused === unavailable.query()) return true;
    // What led there has gone, and the focus with it. The composer below may just have given it away.
    focused.blur();
    // The record's id stays the same and only the address differs, which is enough for the pull
    // request to count as gone.
    come('pr_failure', { recordUrl: 'https://github.com/harbour-lane/boat/pull/1' });
    return false;
  };
  // Each time anew, the focus comes with the next picture, for which a busy machine takes its time.
  await expect.poll(comeWithoutFocus, { interval: 1_000 }).toBe(true);
  await press(button('Back to Pull requests'));
  // The pull request itself is still in the list; only the one that was asked for is unavailable.
  await expect.element(button('Frame')).toBeVisible();
});
