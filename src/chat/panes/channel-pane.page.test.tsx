/*
 * Drives a channel the way a person does, with keys, presses, drops and pastes, and compares the
 * page with what the backend has stored. openChannel signs Ann in and puts the focus in the
 * composer; Bob's client is the second person and the one that reads the stored messages. Requests
 * are made to fail, hang or lose their answer, to see that no text or file is lost or sent twice.
 * Keys go to whatever has the focus, so tests wait for the focus before they type. The import of
 * watch-renders stands first and so runs before the other modules load.
 */
import '#src/testing/watch-renders.ts';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { pressInToolbar } from '#src/chat/testing/press-in-toolbar.ts';
import { getUnsent, saveDraft, saveUnsent } from '#src/drafts/drafts.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { holdRequests } from '#src/testing/hold-requests.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { rendersOf, untilCalm } from '#src/testing/watch-renders.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { hold, hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { watchRest } from '#weftkit/testing/watch-rest.ts';

const log = () => page.getByRole('log');
const field = (channel = 'general') => page.getByRole('textbox', { name: `Message #${channel}` });
/**
 * Gives the first message in document order that contains the text, or null despite the cast. A
 * text that is also part of an earlier message finds that one, so tests use words that differ.
 * Quotes in the text would break the expression.
 */
const row = (text: string) =>
  document.evaluate(
    `//*[@data-message][contains(., "${text}")]`,
    document,
    null,
    XPathResult.FIRST_ORDERED_NODE_TYPE,
  ).singleNodeValue as HTMLElement;

/** Ann writes in a channel of her own, where Bob is as well. */
async function openChannel() {
  const opened = await openWorkspace({ channels: ['general', 'quiet'] });
  const channelId = opened.idOf('general');
  openPlace({ room: opened.serverId, channelId }, { write: true });
  // Without this wait the first letters of a test could go elsewhere.
  await expect.element(field()).toHaveFocus();
  return {
    ...opened,
    channelId,
    // Reads the backend, not the page, and keeps messages of kind "text" alone, so a notice such
    // as "ann pinned a message" does not change the counts. The tests take the last entry as the
    // newest.
    async stored() {
      const list = await opened.bob.messages.list({ channelId, limit: 100 });
      return (list?.messages ?? []).filter(({ kind }) => kind === 'text');
    },
  };
}

/**
 * Has no field of its own: the text goes to whatever has the focus, be it the composer or a
 * correction.
 */
async function write(text: string) {
  await type(text);
  await pressKeys('Enter');
}

/**
 * A script can't fill a file input by path, so the list is built through a DataTransfer. Setting
 * it fires no event, hence the "change" by hand.
 */
function attach(...files: File[]) {
  const chooser = document.querySelector('form input[type=file]') as HTMLInputElement;
  const chosen = new DataTransfer();
  for (const file of files) chosen.items.add(file);
  chooser.files = chosen.files;
  chooser.dispatchEvent(new Event('change', { bubbles: true }));
}

/** A message shows once those before it are loaded. */
async function findRow(text: string) {
  await expect.poll(() => row(text)).not.toBeNull();
  return row(text);
}

/**
 * Waits for the row before its toolbar is used, because a message just sent or received may not be
 * drawn yet.
 */
const use = async (text: string, action: string) => pressInToolbar(await findRow(text), action);

test('two people talk, however quickly', async () => {
  const { ann, bob, channelId, stored } = await openChannel();
  await press(log().getByRole('button', { name: 'Wave' }));
  await expect.element(log().getByRole('button', { pressed: true })).toBeVisible();
  // The press on "Wave" took the focus out of the composer, so it is put back before typing.
  field().element().focus();
  await write('Hello **there**');
  await write('one');
  await write('two');
  await expect.element(log()).toHaveTextContent(/Today.*Hello there.*one.*two/);
  await expect
    .poll(async () => (await stored()).map(({ text }) => text))
    .toEqual(['Hello **there**', 'one', 'two']);
  await bob.messages.send({ channelId, text: 'Hi @ann' });
  await expect.element(log()).toHaveTextContent('Hi @ann');
  // A message that calls the reader is marked by its shadow. Comparing it with an ordinary message
  // avoids fixing the exact style.
  const barOf = (text: string) => getComputedStyle(row(text)).boxShadow;
  await expect.poll(() => barOf('Hi @ann')).not.toBe(barOf('two'));

  // The first Enter picks "here" from the suggestions; the one inside write then sends the
  // message.
  await type('@her');
  await expect.element(page.getByRole('option', { name: /here/ })).toBeVisible();
  await pressKeys('Enter');
  await write('Soup!');
  await expect.element(log().getByText('@here', { exact: true })).toBeVisible();
  await expect
    .poll(async () => {
      // Typed anew in each round of the poll, so that there is fresh typing to report however long
      // the first sign takes.
      await type('.');
      return (await bob.messages.typers({ channelId })).map(({ id }) => id);
    })
    .toEqual([ann.id]);
});

test('a message is answered, changed, reacted to and deleted', async () => {
  const { backend, bob, channelId, stored } = await openChannel();
  const id = await bob.messages.send({ channelId, text: 'Who rows?' });
  await expect.element(log()).toHaveTextContent('Who rows?');

  // The first round begins an answer that Escape takes back at the start of the second; the answer
  // of the second round is the one that is sent.
  for (const _ of ['taken back', 'meant']) {
    await pressKeys('Escape');
    await expect.element(page.getByText('Replying to')).not.toBeInTheDocument();
    await use('Who rows?', 'Reply');
    await expect.element(field()).toHaveFocus();
  }
  await write('Mee');
  await expect
    .poll(async () => (await stored()).at(-1)?.reply_to)
    .toMatchObject({ text: 'Who rows?' });
  await expect.element(page.getByText('Replying to')).not.toBeInTheDocument();
  // The quoted message changes after the answer was sent, and the quote above the answer has to
  // follow.
  await bob.messages.edit({ id, text: 'Who sails?' });
  await expect.element(log()).toHaveTextContent(/@bob\s*Who sails\?/);

  // In the empty composer this key opens the person's own last message, "Mee", for correction.
  await pressKeys('ArrowUp');
  await expect.element(page.getByRole('textbox', { name: 'Edit message' })).toHaveFocus();
  // A single failure: the first Enter is refused and must leave the correction open with its
  // words, so that a second Enter is enough to save "Me".
  await backend.misbehave({ to: 'messages.edit', how: { status: 503, code: 'BUSY' }, times: 1 });
  await pressKeys('Backspace', 'Enter');
  await expect.element(page.getByText('As told: BUSY')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Edit message' })).toHaveFocus();
  await pressKeys('Enter');
  await expect.poll(async () => (await stored()).at(-1)?.text).toBe('Me');
  await expect.element(field()).toHaveFocus();
  await expect.element(log()).toHaveTextContent('Me (edited)');

  // Without words there is no message.
  await pressKeys('ArrowUp');
  await expect.element(page.getByRole('textbox', { name: 'Edit message' })).toHaveFocus();
  // Saving an emptied message asks whether to delete it. Escape answers no, and the message is
  // still there for the steps below.
  await pressKeys('Control+a', 'Delete', 'Enter');
  const question = page.getByRole('alertdialog', { name: 'Delete message?' });
  await expect.element(question).toBeVisible();
  await pressKeys('Escape');
  await expect.element(question).not.toBeInTheDocument();

  await use('Me (edited)', 'React with 👍');
  await expect.poll(async () => (await stored()).at(-1)?.reactions?.length).toBe(1);
  // The pressed button is the person's own reaction, so pressing it takes the reaction back.
  await press(log().getByRole('button', { pressed: true }));
  await expect.poll(async () => (await stored()).at(-1)?.reactions?.length).toBe(0);

  await use('Me (edited)', 'More');
  await press(page.getByRole('menuitem', { name: 'Pin message' }));
  await expect.element(log()).toHaveTextContent('ann pinned a message');

  await use('Me (edited)', 'More');
  await press(page.getByRole('menuitem', { name: 'Delete' }));
  await press(page.getByRole('button', { name: 'Delete' }));
  // Bob's question is the one that remains.
  await expect.poll(async () => (await stored()).length).toBe(1);
  await expect.element(log()).not.toHaveTextContent('Me (edited)');

  // The focus is moved to the composer once the dialog is gone, since an open one would still hold
  // it.
  await expect.element(question).not.toBeInTheDocument();
  field().element().focus();
  await write('Oops');
  await expect.poll(async () => (await stored()).length).toBe(2);
  await use('Oops', 'More');
  // With Shift held the message is deleted at once; no press on a confirming button follows.
  await press(page.getByRole('menuitem', { name: 'Delete' }), { keys: ['Shift'] });
  await expect.poll(async () => (await stored()).length).toBe(1);
});

test('whoever has pressed something in a message writes on, and finds entries of its menu by letters', async () => {
  await openChannel();
  await write('Hello');
  await use('Hello', 'React with 👍');
  // The focus is on a button of the message, yet letters have to reach the composer.
  await type('And');
  await expect.element(field()).toHaveTextContent('And');
  await use('Hello', 'More');
  // While the menu is open the letter picks an entry there, and the composer must stay at "And".
  await type('d');
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
  expect(field().element().textContent).toBe('And');
});

test('the buttons of a message wait for whoever comes back to them, and for nobody else', async () => {
  const { bob, channelId } = await openChannel();
  await bob.messages.send({ channelId, text: 'Who rows?' });
  await write('Me');
  // Matched exactly, so that other buttons with "more" in their name don't count.
  const more = page.getByRole('button', { name: 'More', exact: true });
  const question = page.getByRole('alertdialog');
  await use('Me', 'More');
  await press(page.getByRole('menuitem', { name: 'Delete' }));
  await press(page.getByRole('button', { name: 'Cancel' }));
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(more).toHaveFocus();

  // The pointer leaves the message, but the focused button keeps its toolbar there. Enter opens
  // the menu, End goes to its last entry, and the second Enter picks "Delete".
  await hover(field());
  await pressKeys('Enter', 'End', 'Enter');
  await expect.element(question).toBeVisible();
  await pressKeys('Escape');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(more).toHaveFocus();

  await use('Me', 'More');
  // Here the focus moves on to the thread's field, so once the pointer is away nothing holds the
  // toolbar any more.
  await press(page.getByRole('menuitem', { name: 'Create thread' }));
  await expect.element(page.getByRole('textbox', { name: /^Reply in thread/ })).toHaveFocus();
  await hover(field());
  await expect.element(more).not.toBeInTheDocument();

  await use('Me', 'Add reaction');
  await expect.element(page.getByPlaceholder('Search emoji')).toHaveFocus();
  // Nothing there takes the focus.
  await press(page.elementLocator(document.querySelector('main header') as HTMLElement));
  await expect.element(page.getByRole('button', { name: 'Add reaction' })).toHaveFocus();
});

test('previews are taken off by whoever wrote the message', async () => {
  const { backend, bob, channelId, serverId } = await openChannel();
  // The link to an invitation is what the preview is made from.
  const text = `${backend.address}/i/${await rpc.invites.create({ serverId })}`;
  const previews = () => log().getByText('ann invites you to join').elements().length;
  const remove = log().getByRole('button', { name: 'Remove all previews' });
  // Bob's message comes first: Ann sees its preview but gets no button to remove it. The button
  // appears with her own message and takes away that preview alone, so the count goes from 2 to 1.
  await bob.messages.send({ channelId, text });
  await expect.poll(previews).toBe(1);
  await expect.element(remove).not.toBeInTheDocument();
  await rpc.messages.send({ channelId, text });
  await expect.poll(previews).toBe(2);
  await press(remove);
  await expect.poll(previews).toBe(1);
  await expect.element(remove).not.toBeInTheDocument();
});

test('files go out with the next message, also of a channel that was left meanwhile', async () => {
  const { backend, channelId, serverId, idOf, stored } = await openChannel();
  const dataTransfer = new DataTransfer();
  // The first file arrives by drop and the later ones through the input, so both ways into the
  // composer are covered.
  dataTransfer.items.add(new File(['x'], 'wrong.txt'));
  log()
    .element()
    .dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true }));
  await press(page.getByRole('button', { name: 'Remove wrong.txt' }));
  await expect.element(field()).toHaveFocus();
  // 25 MB are 25 × 1024 × 1024 = 26,214,400 bytes, so this file is over the limit by a single
  // byte.
  attach(new File([new Uint8Array(26_214_401)], 'film.mkv'));
  await expect.element(page.getByText('Over the 25 MB limit')).toBeVisible();
  await press(page.getByRole('button', { name: 'Remove film.mkv' }));
  // Eleven files, "0.txt" to "10.txt": the first ten are kept, and "9.txt" is the last that goes
  // out.
  attach(...Array.from({ length: 11 }, (_, n) => new File([`${n}`], `${n}.txt`)));
  await expect.element(page.getByText('Up to 10 files per message')).toBeVisible();
  // The channel is left without waiting for the uploads, which have to be there on return.
  openPlace({ room: serverId, channelId: idOf('quiet') });
  await expect.element(field('quiet')).toBeVisible();
  openPlace({ room: serverId, channelId }, { write: true });
  await expect.element(field()).toHaveFocus();
  // Waits until the message can be sent; Enter before that would not send the files.
  await expect.element(page.getByRole('button', { name: 'Send', exact: true })).toBeEnabled();
  await pressKeys('Enter');
  await expect.poll(async () => (await stored())[0]?.attachments.length).toBe(10);
  await expect.element(log()).toHaveTextContent('9.txt');

  // What is typed while they are on their way belongs to the next one.
  attach(new File(['x'], 'map.txt'));
  await type('See this');
  await expect.element(page.getByRole('button', { name: 'Send', exact: true })).toBeEnabled();
  // Holds the request so that the next words are typed while the first message is still out. They
  // must neither join it nor be cleared with it.
  await backend.misbehave({ to: 'messages.send', how: 'hold' });
  await pressKeys('Enter');
  await type(' and that');
  await backend.behave();
  // The blank stays where what is out had left the field before it was typed.
  await expect.poll(() => field().element().textContent?.trim()).toBe('and that');
  await press(page.getByRole('button', { name: 'Send', exact: true }));
  await expect.element(log()).toHaveTextContent('and that');
  await type('Thanks');
  // Compared without trimming, so nothing of the earlier messages may be left in the field.
  await expect.poll(() => field().element().textContent).toBe('Thanks');
});

test('over a bad line, each of 50 messages stands there once or says why not', async () => {
  const { backend, stored } = await openChannel();
  // The full stop sets the texts apart: "Word 1." is not contained in "Word 10.".
  const texts = Array.from({ length: 50 }, (_, at) => `Word ${at}.`);
  // The first kind is refused; of the second only the answer is lost.
  await backend.misbehave({ to: 'messages.send', how: { status: 503, code: 'BUSY' }, every: 4 });
  await backend.misbehave({ to: 'messages.send', how: 'drop', every: 5, times: 4 });
  const send = page.getByRole('button', { name: 'Send', exact: true });
  for (const [at, text] of texts.entries()) {
    // Messages 0, 10, 20, 30 and 40 get a file; the others are written one after another with no
    // wait between them.
    if (at % 10) {
      await write(text);
      continue;
    }
    attach(new File([text], `${at}.txt`));
    await type(text);
    await expect.element(send).toBeEnabled();
    // With a file it stays in the composer until it is out.
    await expect
      .poll(async () => {
        // Pressed again in a later round if the text is still there, but not while the button is
        // disabled or the field is already empty.
        if (field().element().textContent && send.element().matches(':enabled')) {
          await pressKeys('Enter');
        }
        return field().element().textContent;
      })
      .toBe('');
  }

  const failed = () => log().getByRole('button', { name: 'Try again' }).elements();
  await expect
    .poll(async () => {
      // Retries one failed message per round until the backend has all of them.
      const [first] = failed();
      // By key: rows that join move what a pointer would be on its way to, and "Delete" is beside it.
      (first as HTMLElement | undefined)?.focus();
      if (first) await pressKeys('Enter');
      // Sorted, because a retry may change the order. A message stored twice would make the list
      // longer and fail the comparison; the limit of 100 in stored leaves room to see that.
      return (await stored()).map(({ text }) => text).sort();
    })
    .toEqual([...texts].sort());
  await expect.poll(failed).toEqual([]);
  // One file for each tenth message makes five; a sixth would mean that a message went out twice.
  expect((await stored()).flatMap(({ attachments }) => attachments)).toHaveLength(5);
  // The end of the log is checked for rows drawn twice, as when a message on its way and its
  // stored form both show.
  for (const text of texts.slice(-10)) {
    expect(log().getByText(text, { exact: true }).elements()).toHaveLength(1);
  }
});

test('what is long on its way looks so, and what could not be sent can be thrown away', async () => {
  const { backend } = await openChannel();
  await backend.misbehave({
    to: 'messages.send',
    how: { status: 403, code: 'NO', late: true },
  });
  await write('Oops');
  // The reduced opacity marks a message whose answer is still due; the refusal shows after that.
  await expect.poll(() => getComputedStyle(row('Oops')).opacity).toBe('0.6');
  await backend.behave();
  await expect.element(log()).toHaveTextContent('Not sent. As told: NO');
  await press(log().getByRole('button', { name: 'Delete' }));
  await expect.element(log()).not.toHaveTextContent('Oops');
});

test('a press in a message that is on its way holds also where it gets there meanwhile', async () => {
  await openChannel();
  // Held before the message is written, so that the press begins while it is still on its way.
  const send = holdRequests('messages.send');
  await write('See ||the oars||');
  // The row has a temporary id until the message is stored, and the change of that id tells when
  // it got there.
  const begun = (await findRow('See')).dataset.message;
  const idOfRow = () => row('See').dataset.message;
  const held = await hold(log().getByRole('button', { name: 'Spoiler' }));
  expect(idOfRow()).toBe(begun);
  send();
  await expect.poll(idOfRow).not.toBe(begun);
  // The button was pressed on the row under its old id and is let go under the new one. The
  // spoiler opens only if that still counts as one press.
  await held.release();
  await expect.element(log().getByRole('button', { name: 'Spoiler' })).not.toBeInTheDocument();
});

test('what is written in a channel that could not be loaded shows there', async () => {
  const { backend, serverId, idOf } = await openChannel();
  // Loading and sending both fail here, so the text can come from nowhere but what the page itself
  // keeps.
  await backend.misbehave({ to: 'messages.list', how: { status: 503, code: 'BUSY' } });
  await backend.misbehave({ to: 'messages.send', how: { status: 503, code: 'BUSY' } });
  openPlace({ room: serverId, channelId: idOf('quiet') }, { write: true });
  await expect.element(page.getByText("Couldn't load messages")).toBeVisible();
  await expect.element(field('quiet')).toHaveFocus();
  await write('Is anybody there?');
  await expect.element(log().getByText('Is anybody there?')).toBeVisible();
  await expect.element(page.getByText("Couldn't load messages")).toBeVisible();
});

test('a command that fails gives its text back, and holds up no message until then', async () => {
  const { backend, channelId, idOf, serverId, stored } = await openChannel();
  await backend.misbehave({ to: 'bots.command', how: { status: 409, code: 'NO_BOT' } });
  // The command is held back while "Hello" is sent, which shows that a later message does not wait
  // for it.
  const ask = holdRequests('bots.command');
  await write('/bot sweep the floor');
  await write('Hello');
  await expect.poll(stored).toHaveLength(1);
  // Taken while the command is still without an answer, to be used at the end as what a closed
  // page would have left behind.
  const kept = getUnsent(channelId);
  ask();
  await expect.element(field()).toHaveTextContent('/bot sweep the floor');
  const askAgain = holdRequests('bots.command');
  await pressKeys('Enter');
  // The field has new words when the second refusal comes. The failed command must not overwrite
  // them, so it is offered back by a button and then put in front of them.
  await type('And then');
  askAgain();
  await press(page.getByRole('button', { name: 'Put it back' }));
  await expect.element(field()).toHaveTextContent(/sweep the floor.*And then/);
  await backend.behave();
  // Selects what is in the field, so that "/setup" replaces it.
  await pressKeys('Control+a');
  await write('/setup');
  await expect.element(page.getByRole('dialog', { name: 'Set up a bot' })).toBeVisible();
  // Still "Hello" alone: no command was stored as a message.
  expect(await stored()).toHaveLength(1);

  // As if the program had ended meanwhile.
  saveUnsent(idOf('quiet'), kept);
  // Opening the channel with that saved state brings the unanswered command back into its field.
  openPlace({ room: serverId, channelId: idOf('quiet') });
  await expect.element(field('quiet')).toHaveTextContent('/bot sweep the floor');
});

test('what came while the person was away stands below a line', async () => {
  const { bob, channelId, serverId, idOf } = await openChannel();
  await write('Before');
  await expect.element(log()).toHaveTextContent('Before');
  openPlace({ room: serverId, channelId: idOf('quiet') });
  await expect.element(field('quiet')).toBeVisible();
  // Sent while another channel is open, so on return it has to stand below the line and "Before"
  // above it.
  await bob.messages.send({ channelId, text: 'After' });
  openPlace({ room: serverId, channelId });
  await expect.element(log()).toHaveTextContent(/Before.*New.*After/);
});

test('a text that is pasted shows its end, however long it is', async () => {
  await openWorkspace({ channels: ['boats'] });
  await press(page.getByRole('button', { name: 'boats', exact: true }));
  const field = page.getByRole('textbox', { name: 'Message #boats' });
  await press(field);
  const clipboardData = new DataTransfer();
  // The phrase has 14 characters, so 1,120 of them make 15,680, which is below the limit of 16,000
  // but far more than the field can show.
  clipboardData.setData('text/plain', 'One more oar. '.repeat(1_120));
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  field.element().dispatchEvent(paste);
  await expect.element(page.getByText('15680/16000')).toBeVisible();
  const { scrollHeight, scrollTop, clientHeight } = field.element();
  // Makes sure that the text overflows; without that, the distance to the end would be small in
  // any case.
  expect(scrollHeight).toBeGreaterThan(clientHeight);
  expect(scrollHeight - clientHeight - scrollTop).toBeLessThan(10);
});

test('a file that is let go as soon as it is over the channel goes along', async () => {
  await openChannel();
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File(['x'], 'tides.txt'));
  // The drop follows the first event directly, with no "dragover" between them.
  for (const kind of ['dragenter', 'drop']) {
    const event = new DragEvent(kind, { bubbles: true, cancelable: true, dataTransfer });
    log().element().dispatchEvent(event);
    // Nothing is dropped on what let the last event pass.
    expect(event.defaultPrevented, kind).toBe(true);
  }
  await expect.element(page.getByText('tides.txt')).toBeVisible();
});

test('typing draws no message, and a message neither the others nor the composer', async () => {
  const { bob, channelId } = await openChannel();
  // Several messages stand there, so that drawing one of them again needlessly would show in the
  // counts.
  for (const text of ['a1', 'a2', 'a3', 'a4']) await bob.messages.send({ channelId, text });
  await expect.element(log()).toHaveTextContent('a4');
  // A second after the first ones, the rest is marked read, too.
  await expect.poll(async () => (await rpc.unread.list()).all).not.toContain(channelId);
  // Loading and marking as read still cause renders, which must be over before counting begins.
  await untilCalm();
  const typing = await rendersOf(() => type('words'));
  // A component that did not render may have no count at all, which is read as 0.
  expect(typing.ChatMessageRow ?? 0).toBe(0);
  expect(typing.ChannelComposer).toBeGreaterThan(0);
  expect(typing.ChannelView ?? 0).toBe(0);
  const rest = watchRest();
  const coming = await rendersOf(async () => {
    await bob.messages.send({ channelId, text: 'a5' });
    await expect.element(log()).toHaveTextContent('a5');
    // Waits for the page to settle, so that renders following the arrival of the message are
    // counted, too.
    await rest();
  });
  // Of five messages, the new one alone is drawn, and once.
  expect(coming).toMatchObject({ ChatMessageRow: 1, MessageText: 1 });
  expect(coming.ChannelComposer ?? 0).toBe(0);
});

test('each channel keeps what is begun in it', async () => {
  const { backend, bob, channelId, serverId, idOf, stored } = await openChannel();
  // Leaves the channel and returns without asking for the focus, so tests that type afterwards set
  // it themselves.
  const goAndComeBack = async () => {
    openPlace({ room: serverId, channelId: idOf('quiet') });
    await expect.element(field('quiet')).toBeVisible();
    openPlace({ room: serverId, channelId });
    await expect.element(field()).toBeVisible();
  };
  await write('Oars are wet');
  await bob.messages.send({ channelId, text: 'Who rows?' });
  await expect.element(log()).toHaveTextContent('Who rows?');

  // The upload fails once and leaves a file that waits for a retry.
  await backend.misbehave({ to: '/api/uploads', how: 'drop', times: 1 });
  attach(new File(['x'], 'oak.png', { type: 'image/png' }));
  const failed = page.getByRole('button', { name: 'Retry oak.png' });
  await expect.element(failed).toBeVisible();
  await use('Who rows?', 'Reply');
  await goAndComeBack();
  const answered = page.getByRole('button', { name: 'Cancel reply' });
  await expect.element(answered).toBeVisible();
  field().element().focus();
  await write('Me');
  await expect.poll(async () => (await stored()).at(-1)?.reply_to?.id).toBeTypeOf('string');
  await expect.element(answered).not.toBeInTheDocument();
  // The answer went out without the failed file, which stays in the composer and is not dropped
  // with it.
  await expect.element(failed).toBeVisible();

  await type('/poll');
  await pressKeys('Escape', 'Enter');
  const question = page.getByRole('textbox', { name: 'Question' });
  await expect.element(question).toHaveFocus();
  await type('When?');
  await pressKeys('Escape');
  await expect.element(field()).toHaveFocus();
  // The poll was closed with its question typed. After the way through another channel, opening it
  // again has to show "When?".
  await goAndComeBack();
  field().element().focus();
  await type('/poll');
  await pressKeys('Escape', 'Enter');
  await expect.element(question).toHaveValue('When?');
  await pressKeys('Escape');

  await use('Oars are wet', 'Edit');
  const correction = page.getByRole('textbox', { name: 'Edit message' });
  await expect.element(correction).toHaveFocus();
  // The correction is left unsaved, and only the Enter after the return stores it.
  await type(' again');
  await goAndComeBack();
  await expect.element(correction).toHaveValue('Oars are wet again');
  correction.element().focus();
  await pressKeys('Enter');
  await expect
    .poll(async () => (await stored()).map(({ text }) => text))
    .toContain('Oars are wet again');
});

test('what is out already is no longer begun, though the page ended before the answer came', async () => {
  const { idOf, serverId } = await openChannel();
  const channelId = idOf('quiet');
  const stored = await upload(new File(['A file'], 'a b.txt'));
  // The upload gives back key and name in one string with a slash between them, while sending
  // takes them apart.
  const [key = '', name = ''] = stored.split('/');
  // Sent past the composer, which therefore does not know that the message is out. The draft and
  // file saved below then look as if the page had ended before the answer.
  await rpc.messages.send({ channelId, text: 'Look', files: [{ key, name }] });
  saveUnsent(channelId, { files: [{ key: stored, name, type: 'text/plain', size: 6 }] });
  saveDraft(channelId, 'Look at that');

  openPlace({ room: serverId, channelId });
  // "Look" was sent, so of the draft "Look at that" just the rest remains, and the file that went
  // with it is gone as well.
  await expect.element(field('quiet')).toHaveTextContent(/^at that$/);
  await expect
    .element(page.getByRole('button', { name: `Remove ${name}` }))
    .not.toBeInTheDocument();
});

test('a correction is taken up again, and its words outlive the next one', async () => {
  const { channelId, serverId, idOf, stored } = await openChannel();
  await write('Oars are wet');
  await write('Me');
  // What is on its way can't be corrected yet.
  await expect.poll(() => row('Me').dataset.message).not.toMatch(/^out:/);
  const correction = page.getByRole('textbox', { name: 'Edit message' });
  await pressKeys('ArrowUp');
  await expect.element(correction).toHaveFocus();
  await type(' too');
  field().element().focus();
  // The correction is open already, so the key leads back to it and "Me too" is kept.
  await pressKeys('ArrowUp');
  await expect.element(correction).toHaveFocus();
  openPlace({ room: serverId, channelId: idOf('quiet') });
  await expect.element(field('quiet')).toBeVisible();
  openPlace({ room: serverId, channelId });
  await expect.element(correction).toHaveValue('Me too');

  // Beginning another correction replaces the first in the field; its words can still be had
  // through the button to copy them.
  await use('Oars are wet', 'Edit');
  await expect.element(correction).toHaveValue('Oars are wet');
  await expect.element(page.getByRole('button', { name: 'Copy what you wrote' })).toBeVisible();

  // There, the browser's own menu has "Paste".
  await press(correction, { button: 'right' });
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await type(' again');
  // The first entry is the oldest, "Oars are wet", which is the message being corrected at that
  // moment.
  const [message] = await stored();
  await rpc.messages.remove({ id: message?.id ?? '' });
  // It stays, and is spoken as well.
  const notices = page.getByLabelText('Notifications');
  await expect
    .element(notices.getByText('The message you were changing was deleted'))
    .toBeVisible();
});

test('whoever copies the whole window copies what people wrote, and no controls', async () => {
  await openChannel();
  await write('The oars are wet');
  await expect.element(log()).toHaveTextContent('The oars are wet');
  // Selects all of the body and reads the selection as text, again for each check, because the
  // page changes between them.
  const copy = () => {
    getSelection()?.selectAllChildren(document.body);
    return String(getSelection());
  };
  // With the "m" flag the anchors stand for a line, so name, time and words must come out together
  // on one line.
  expect(copy()).toMatch(/^ann\s+\d+:\d+ [AP]M\s+The oars are wet$/m);
  // "quiet" alone on a line would be the channel's name from the list beside the chat.
  expect(copy()).not.toMatch(/Ctrl|Drop to upload|Jump to present|^quiet$/m);

  // What a dialog tells about a person is content as well, so it has to be part of the copy.
  await press(page.getByRole('complementary').getByRole('button', { name: /^bob/ }));
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Member since');
  expect(copy()).toContain('Member since');
});
