/*
 * Runs the shared text of a card over real sockets against a backend of its own for each test.
 * Editors send Yjs updates as base64, and the tests read the result from the frames that others
 * get or from the backend's tables. They cover who has to bring the stored text, what becomes of
 * unsaved words when a window dies, and how large a text may grow. As everything arrives with a
 * delay, most steps poll for their effect before the next one begins.
 */
import { expect, test } from 'vitest';
import { applyUpdate, Doc, encodeStateAsUpdate, XmlElement, XmlText } from 'yjs';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { ProjectRecord } from '#backend/records/project.ts';
import { seedDocument } from '#common/card-text/card-document.ts';
import { createSavedTexts, FIELD } from '#common/card-text/saved-texts.ts';
import type { CardFrame } from '#realtime/card-protocol.ts';

const toBase64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');

test('editors of one card share its text, and one of them brings the stored one', async () => {
  const backend = await newBackend();
  const path = `/cards/card:${backend.channel('Repair café, March')}:A-1`;
  const join = async (name: string) => {
    const line = await openSocket<CardFrame>(backend.join(name).address, path);
    // Waits for the first frame, which already says whether this editor is to bring the stored
    // text. Without that, `seeds` could still be empty when it is compared.
    await expect.poll(() => line.frames).not.toHaveLength(0);
    return { ...line, seeds: () => line.frames.map((frame) => (frame as { seed?: boolean }).seed) };
  };
  // Builds the text anew from all frames so far. Yjs merges updates in any order and ignores
  // repeated ones, so no frame has to be left out.
  const textOf = (frames: unknown[]) => {
    const doc = new Doc();
    for (const { update } of frames as CardFrame[]) applyUpdate(doc, Buffer.from(update, 'base64'));
    return doc.getText('detail').toString();
  };

  const ann = await join('ann');
  const ben = await join('ben');
  // The first to come is asked to bring the text, the second isn't.
  expect([ann.seeds(), ben.seeds()]).toEqual([[true], [false]]);
  // Gone before she wrote anything: it is up to him now.
  ann.socket.close();
  await expect.poll(ben.seeds).toEqual([false, true]);

  const cleo = await join('cleo');
  const doc = new Doc();
  doc.getText('detail').insert(0, 'Paint the gate');
  cleo.send({ type: 'yjs.update', update: toBase64(encodeStateAsUpdate(doc)) });
  await expect.poll(() => textOf(ben.frames)).toBe('Paint the gate');

  // An update that can't be read costs the sender their connection, but the text stays, as dora's
  // frames show below.
  ben.send({ type: 'yjs.update', update: 'nonsense' });
  await expect.poll(() => ben.socket.readyState).toBe(ben.socket.CLOSED);
  cleo.socket.close();
  const dora = await join('dora');
  // Somebody has written by now, so the text comes from the backend and nobody has to bring it.
  expect(dora.seeds()).toEqual([false]);
  expect(textOf(dora.frames)).toBe('Paint the gate');
});

test('what somebody wrote before their window crashed gets into the ticket, in their name', async () => {
  const backend = await newBackend();
  const groupId = backend.channel('Repair café, March');
  // A function, because the row is to be read afresh: its `detail` changes in the course of the
  // test.
  const ticket = () =>
    backend.tables.work.find(({ title }) => title === 'Umbrellas') as ProjectRecord;
  const { key, detail } = ticket();
  const ann = backend.join('ann');
  const path = `/cards/card:${groupId}:${key}`;
  const doc = new Doc();
  const { socket, send } = await openSocket<CardFrame>(ann.address, path);
  // Listens before the document is seeded, so that the stored text is sent, too, and not just the
  // new paragraph.
  doc.on('update', (update) => send({ type: 'yjs.update', update: toBase64(update) }));
  seedDocument(doc, detail);
  const line = new XmlElement('paragraph');
  line.insert(0, [new XmlText('Bring *glue*')]);
  doc.getXmlFragment(FIELD).push([line]);
  // The backend must have her words before the socket is cut, or there would be nothing to save.
  await expect
    .poll(() => backend.tables.cardTexts.get(`card:${groupId}:${key}`)?.unsaved?.by)
    .toBe(ann.id);
  backend.passTime(60_000);
  // Ben has the card open but writes nothing. So the change below has to carry ann's name, not
  // that of whoever is still there.
  const other = await openSocket<CardFrame>(backend.join('ben').address, path);
  // Cuts the connection without a closing handshake, as a crash would.
  socket.terminate();

  // Typed asterisks are plain characters, so they are escaped in the stored text: `*glue*` becomes
  // `\*glue\*`. `trim` covers a ticket without any detail, where the blank lines in front would be
  // left over.
  await expect.poll(() => ticket().detail).toBe(`${detail}\n\nBring \\*glue\\*`.trim());
  expect(ticket().changes?.at(-1)).toMatchObject({ field: 'detail', by: ann.id });
  // To everybody who has it open, that is no news from elsewhere.
  const seen = new Doc();
  const read = () => {
    for (const { update } of other.frames as CardFrame[]) {
      applyUpdate(seen, Buffer.from(update, 'base64'));
    }
    return createSavedTexts(seen, '').has(ticket().detail);
  };
  await expect.poll(read).toBe(true);
});

test('nobody can make the text of a card endless', async () => {
  const backend = await newBackend();
  const path = `/cards/card:${backend.channel('Repair café, March')}:A-2`;
  const { address } = backend.join('ann');
  const write = async (text: string) => {
    const line = await openSocket<CardFrame>(address, path);
    const doc = new Doc();
    doc.getText('detail').insert(0, text);
    line.send({ type: 'yjs.update', update: toBase64(encodeStateAsUpdate(doc)) });
    return line.socket;
  };
  // The row goes by the path without its beginning: `/cards/card:x:A-2` is stored under
  // `card:x:A-2`. Undefined until something has been written.
  const held = () => backend.tables.cardTexts.get(path.slice('/cards/'.length))?.state.length;

  const fitting = await write('a'.repeat(100_000));
  // More than the 100,000 letters, since the state holds Yjs's own data beside them.
  await expect.poll(held).toBeGreaterThan(100_000);
  const before = held();
  for (const tooMuch of [3_000_000, 10_000_000]) {
    const socket = await write('b'.repeat(tooMuch));
    await expect.poll(() => socket.readyState).toBe(socket.CLOSED);
  }
  // Neither large update has left a trace in the stored state, and the editor whose text did fit
  // is still connected.
  expect(held()).toBe(before);
  expect(fitting.readyState).toBe(fitting.OPEN);
});
