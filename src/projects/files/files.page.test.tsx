/*
 * Tests the project library in a browser, on a workspace from `openWorkspace`, where calls by
 * `bob` stand for changes made by somebody else. They cover dropping files, loading further ones
 * while the backend refuses, searching, renaming, filtering and showing in chat, and what a page
 * agent hears of a private project. `openLibrary` leads the first three tests to the library,
 * `drop` imitates a drag, and `sender` fills the library through chat messages.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const library = page.getByRole('region', { name: 'Project library' });
/**
 * Stops at "from", before the name of the thread: a string matches part of an accessible name, so
 * the row is found wherever it was shared.
 */
const row = (name: string) => library.getByRole('button', { name: `Open file ${name} from` });

async function openLibrary() {
  const { backend, bob, serverId, idOf } = await openWorkspace();
  const groupId = idOf('Repair café, March');
  openPlace({ room: serverId, channelId: groupId });
  moveIn(groupId, (where) => choose(where, 'context'));
  await expect.element(library.getByRole('button', { name: 'Add files' })).toBeVisible();
  // Asks the backend as `bob` instead of reading the page, so it tells what was stored and not
  // just what is drawn.
  const names = async (input = {}) =>
    (await bob.projects.files({ groupId, limit: 500, source: 'person', ...input })).files.map(
      ({ name }) => name,
    );
  return { backend, bob, groupId, names };
}

function drop(files: File[]) {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  // Both events carry the same files and bubble, so a listener on the library or around it gets
  // them, in the order of a real drag.
  for (const kind of ['dragover', 'drop']) {
    const event = new DragEvent(kind, { bubbles: true, cancelable: true, dataTransfer });
    library.element().dispatchEvent(event);
  }
}

test('dropped files go into the library by tens, up to those that are too large', async () => {
  const { names, groupId } = await openLibrary();
  const files = Array.from({ length: 22 }, (_, index) => new File(['x'], `part-${index}.txt`));
  drop([...files, new File([new Uint8Array(26 * 1024 * 1024)], 'huge.bin')]);
  // They are on their way already: nothing more is taken meanwhile.
  drop([new File(['x'], 'late.txt')]);
  await expect.element(notice('Files can be up to 25 MB')).toBeVisible();
  const added = await names();
  // Of `part-0` to `part-21`, the first twenty arrive. The last two would share the third ten with
  // `huge.bin`, and none of those three is added.
  expect(added).toHaveLength(20);
  expect(added).not.toContain('late.txt');
  const chat = await rpc.messages.list({ channelId: groupId, limit: 50 });
  const told = chat?.messages.filter(({ text }) => text.startsWith('Added to the library: part-'));
  expect(told?.map(({ attachments }) => attachments.length)).toEqual([10, 10]);
  await expect.element(row('part-19.txt')).toBeVisible();
});

/** Shares files in the project's chat, as many as wanted with each message. */
async function sender(channelId: string) {
  // Uploaded once: every file sent later reuses this key, the part of the path before the first
  // slash, under a name of its own.
  const path = await upload(new File(['x'], 'x.txt'));
  const key = path.slice(0, path.indexOf('/'));
  return (name: string, count: number) => {
    const files = Array.from({ length: count }, (_, index) => ({
      key,
      name: `${name}-${index}.txt`,
    }));
    return rpc.messages.send({ channelId, text: '', files });
  };
}

test('further files that fail to load leave those that are there, and the way to more', async () => {
  // What the backend sends by itself can't be refused.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  // Registered at once, so that the setting is removed even if the test fails, and later tests
  // aren't run with it.
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  const { backend, groupId } = await openLibrary();
  const send = await sender(groupId);
  // Six messages of ten make 60 files. `sheet-6` is the newest and shows at first, whereas
  // `sheet-1` needs a further load.
  for (let sheet = 1; sheet < 7; sheet++) await send(`sheet-${sheet}`, 10);
  const more = library.getByRole('button', { name: 'Show more' });
  await expect.element(more).toBeVisible();
  await expect.element(row('sheet-6-0.txt')).toBeInTheDocument();
  // Set only after the first rows are there, so that the refusal hits the further files and not
  // the opening of the library.
  await backend.misbehave({ to: 'projects.files', how: { status: 503, code: 'BUSY' } });
  await press(more);
  await expect.element(notice('As told: BUSY')).toBeVisible();
  await expect.element(row('sheet-6-0.txt')).toBeInTheDocument();
  await backend.behave();
  await press(more);
  await expect.element(row('sheet-1-0.txt')).toBeInTheDocument();
});

test('a long library is searched, changed by several, and keeps its rows while it grows', async () => {
  const { bob, names, groupId } = await openLibrary();
  const send = await sender(groupId);
  // Twelve messages of ten make 120 files, so the oldest, `sheet-10`, comes into view only after
  // "Show more" was pressed twice.
  for (let sheet = 10; sheet < 22; sheet++) await send(`sheet-${sheet}`, 10);
  await press(library.getByRole('button', { name: 'Show more' }));
  await press(library.getByRole('button', { name: 'Show more' }));
  await expect.element(row('sheet-10-0.txt')).toBeInTheDocument();
  // Sent once the list has been lengthened: the new row has to appear without the list falling
  // back to its first files.
  await send('newest', 1);
  await expect.element(row('newest-0.txt')).toBeInTheDocument();
  await expect.element(row('sheet-10-0.txt')).toBeInTheDocument();

  const search = library.getByRole('searchbox', { name: 'Search files' });
  await press(search);
  await type('no such file');
  await expect.element(library.getByText('No files match.')).toBeVisible();
  await press(library.getByRole('button', { name: 'Clear search' }));
  await expect.element(search).toHaveValue('');
  // The next `type` relies on this focus, as the field isn't pressed again.
  await expect.element(search).toHaveFocus();
  await type('newest');
  await expect.element(row('sheet-21-0.txt')).not.toBeInTheDocument();
  await press(row('newest-0.txt'));
  await pressKeys('F2');
  await expect
    .element(library.getByRole('textbox', { name: 'New name for newest-0.txt' }))
    .toHaveFocus();
  // Typed without an ending, and yet the file is called `newest sheet.txt` afterwards: renaming
  // keeps the extension.
  await type('newest sheet');
  await pressKeys('Enter');
  await expect.element(row('newest sheet.txt')).toHaveFocus();
  expect(await names()).toContain('newest sheet.txt');

  const [file] = (await bob.projects.files({ groupId, limit: 1, search: 'newest' })).files;
  const fileId = file?.fileId ?? '';
  // The search for "newest" still stands and this was its one match, so the page must notice the
  // removal by itself and say that nothing matches.
  await bob.projects.fileRemove({ groupId, fileId });
  await expect.element(library.getByText('No files match.')).toBeVisible();
  await bob.projects.fileRestore({ groupId, fileId });
  await expect.element(row('newest sheet.txt')).toBeVisible();

  const showOnly = async (source: string) => {
    await press(library.getByRole('button', { name: 'Sort and filter files' }));
    await press(page.getByRole('menuitemradio', { name: source }));
    // Choosing an entry leaves the menu open, so it is closed by key, and its end awaited before
    // the page behind it is used again.
    await pressKeys('Escape');
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  };
  // The file came from a person, so it must vanish under "Bots" and come back under "People", with
  // the search unchanged.
  await showOnly('Bots');
  await expect.element(library.getByText('No files match.')).toBeVisible();
  await showOnly('People');
  await expect.element(row('newest sheet.txt')).toBeVisible();

  await press(library.getByRole('button', { name: 'More for newest sheet.txt' }));
  await press(page.getByRole('menuitem', { name: 'Show in chat' }));
  // By its key: a notice may lie over it.
  const back = page.getByRole('button', { name: 'Back to files' });
  await expect.element(back).toBeVisible();
  (back.element() as HTMLElement).focus();
  await pressKeys('Enter');
  await expect.element(row('newest sheet.txt')).toHaveFocus();
});

test('what the files of a private project are called is nothing for bots on the screen', async () => {
  const agent = createAgent();
  const { ann, serverId } = await openWorkspace({ channels: ['keys'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'It floats' });
  openPlace({ room: serverId, channelId: groupId });
  moveIn(groupId, (where) => choose(where, 'context'));
  await expect.element(library.getByRole('button', { name: 'Add files' })).toBeVisible();
  drop([new File(['x'], 'planted.txt')]);
  await expect.element(row('planted.txt')).toBeVisible();
  const heard = () => JSON.stringify(agent.snapshot());
  // Heard first while the project is open to all, for otherwise the later absence would prove
  // nothing.
  await expect.poll(heard).toContain('planted');
  // Ann stays among the viewers, so her own row must remain at the end while the agent's snapshot
  // loses the name.
  const viewers = [`user:${ann.id}`];
  await rpc.channels.setAccess({ serverId, channelId: groupId, private: true, viewers });
  await expect.poll(heard).not.toContain('planted');
  await expect.element(row('planted.txt')).toBeVisible();
});
