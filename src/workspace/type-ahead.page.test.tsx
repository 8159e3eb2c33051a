/*
 * These browser tests follow what somebody types between asking for a place and its composer
 * opening. Each waits until the #general composer has the focus, so that there is an open composer
 * the words could wrongly fall into. A request is then held back to keep the gap open, keys are
 * pressed, and the answer is let through. What counts is where the words stand afterwards: with
 * the person or channel asked for, or in #general only if its composer was pressed meanwhile.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { holdRequests } from '#src/testing/hold-requests.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const field = (name: string) => page.getByRole('textbox', { name: `Message ${name}` });

async function find(name: string) {
  await pressKeys('Control+k');
  await type(name);
  await expect.element(page.getByRole('option', { name: name.slice(1) })).toBeVisible();
  await pressKeys('Enter');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
}

async function openCard() {
  const members = page.getByRole('complementary', { name: 'Members' });
  await press(members.getByRole('button', { name: /bob/ }));
  await press(page.getByRole('button', { name: 'Message @bob' }));
}

test.each([
  { from: 'the quick switcher', setOut: () => find('@bob') },
  { from: 'their card', setOut: openCard },
])('what is typed on the way to a person from $from reaches them alone', async ({ setOut }) => {
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('general');
  await expect.element(field('#general')).toHaveFocus();
  // Held before setting out, since an answer that came early would leave no gap to type in.
  const answer = holdRequests('dms.open');
  await setOut();
  await type('Hello Bobb');
  // Backspace takes the second b and Enter adds a line break, which is cut from the end when the
  // words are handed over. 'Hello Bob' is left, and the later '!' makes it 'Hello Bob!'.
  await pressKeys('Backspace', 'Enter');
  await expect.element(field('#general')).toHaveTextContent('');
  answer();
  await expect.element(field('@bob')).toHaveFocus();
  await type('!');
  await expect.element(field('@bob')).toHaveTextContent('Hello Bob!');
  openPlace({ room: serverId, channelId });
  await expect.element(field('#general')).toHaveTextContent('');
  // Enter was gathered as text, so it mustn't have sent anything to #general either.
  const posted = await rpc.messages.list({ channelId, limit: 9 });
  expect(JSON.stringify(posted)).not.toContain('Hello');
});

test('what is typed on the way to somebody who cannot be reached comes back', async () => {
  const { backend } = await openWorkspace({ channels: ['boats'] });
  await expect.element(field('#general')).toHaveFocus();
  const answer = holdRequests('dms.open');
  // The refusal is held as well, so 'Hello' is typed before anybody knows that it will fail.
  await backend.misbehave({ to: 'dms.open', how: { status: 403, code: 'FORBIDDEN' } });
  await find('@bob');
  await type('Hello');
  answer();
  await expect.element(notice('What you began to write has no place yet')).toBeVisible();
  await type(' Bob');
  await expect.element(field('#general')).toHaveTextContent('');
});

test('whoever goes on in the open channel meanwhile stays there', async () => {
  await openWorkspace({ channels: ['boats'] });
  await expect.element(field('#general')).toHaveFocus();
  const answer = holdRequests('dms.open');
  await find('@bob');
  // Pressing the composer ends the gathering, so these words go straight into #general.
  await press(field('#general'));
  await type('Who ');
  answer();
  // Only once the conversation has arrived does 'rows?' show that its coming didn't take the
  // person away.
  await expect.poll(() => getPlace().dms?.length).toBe(1);
  await type('rows?');
  await expect.element(field('#general')).toHaveTextContent('Who rows?');
});

test('what is typed while a server loads stands in its composer', async () => {
  // What the backend sends by itself can't be held back.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  const { backend, bob } = await openWorkspace({ channels: ['boats'] });
  const { serverId } = await bob.servers.create({ name: 'Choir' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  const channelId = await bob.channels.create({ serverId, name: 'songs', type: 'text' });
  await expect.element(field('#general')).toHaveFocus();
  // With the server's data held, #songs has no composer yet, and 'La la' must be gathered. The
  // last ' la' is typed into the composer itself.
  await backend.misbehave({ to: 'servers.get', how: 'hold' });
  openPlace({ room: serverId, channelId }, { write: true });
  await type('La la');
  await backend.behave();
  await expect.element(field('#songs')).toHaveFocus();
  await type(' la');
  await expect.element(field('#songs')).toHaveTextContent('La la la');
});
