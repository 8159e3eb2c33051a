/*
 * Tries the bot procedures through the calls that clients make, with several people on one fresh
 * backend. Most of it concerns who gets what: the maker, the server's owner, a member who can't
 * read the channel, and a stranger. The shared setup makes a bot in a private channel with one
 * note and one file, and the tests then read, copy, download or remove these. The terminal test
 * sets up its own people instead and watches a bot while it works.
 */
import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

/** A bot of Ann's, in a private channel of her server that Ben can't read and Cleo can. */
async function makePrivateBot() {
  const backend = await newBackend();
  // The cast to a tuple tells TypeScript that there are exactly four, which map() alone would
  // lose.
  const [ann, ben, cleo, stranger] = ['ann', 'ben', 'cleo', 'zoe'].map(backend.join) as [
    ReturnType<typeof backend.join>,
    ReturnType<typeof backend.join>,
    ReturnType<typeof backend.join>,
    ReturnType<typeof backend.join>,
  ];
  const { serverId } = await ann.rpc.servers.create({ name: 'Boats' });
  const code = await ann.rpc.invites.create({ serverId });
  // Zoe isn't invited, so she stands for somebody outside the server, while Ben is in it but can't
  // read the channel.
  for (const { rpc } of [ben, cleo]) await rpc.invites.join({ code });
  const channelId = await ann.rpc.channels.create({ serverId, name: 'plans', type: 'text' });
  await ann.rpc.channels.setAccess({
    serverId,
    channelId,
    private: true,
    viewers: [`user:${cleo.id}`],
  });
  // Cleo makes the bot in Ann's server, so its maker and the server's owner are two people whose
  // rights can be tested apart.
  await cleo.rpc.bots.command({ channelId, text: '/bot draw a boat' });
  const [bot] = await cleo.rpc.bots.mine();
  const key = bot?.id ?? '';
  // The tags in the note, and those in the path below, would show if text were escaped or stripped
  // on its way.
  await cleo.rpc.bots.command({ channelId, text: `/bot remember ${bot?.name} <b>oars</b>` });
  const path = '/workspace/a/<b>&.txt';
  // Put straight into the table, so no bot has to run to write a file. The size is set by hand to
  // 5, the number of characters.
  backend.tables.botFiles.set('f1', {
    id: 'f1',
    bot_id: key,
    place_id: channelId,
    at: 0,
    path,
    size: 5,
    content: 'Æ oar',
    encoding: 'utf8',
  });
  return { backend, serverId, channelId, key, path, owner: ann, other: ben, maker: cleo, stranger };
}

test('who may not, reads and changes nothing of a bot', async () => {
  const { key, path, owner, other, maker, stranger } = await makePrivateBot();
  const [note] = await maker.rpc.bots.memories({ key });
  expect(note?.text).toBe('<b>oars</b>');

  for (const { rpc } of [other, stranger]) {
    expect(await rpc.bots.activity({ key })).toBeNull();
    // These are functions and not promises, so each call starts when its turn comes and its
    // rejection is caught at once.
    for (const tried of [
      () => rpc.bots.memories({ key }),
      () => rpc.bots.routines({ key }),
      () => rpc.bots.files({ key }),
      () => rpc.bots.peek({ key, path }),
      () => rpc.bots.file({ key, path }),
      () => rpc.bots.archive({ key }),
      () => rpc.bots.forget({ key }),
      () => rpc.bots.setFace({ key, face: 'comet' }),
      () => rpc.bots.pause({ key, paused: true }),
      () => rpc.bots.remove({ key }),
    ]) {
      // The code is NOT_FOUND and not FORBIDDEN, so that the refusal doesn't give away that the
      // bot exists.
      await expect(tried()).rejects.toMatchObject({ code: 'NOT_FOUND' });
    }
  }
  // The server's owner manages its bots.
  await owner.rpc.bots.setFace({ key, face: 'comet' });
  expect(await owner.rpc.bots.files({ key })).toEqual([{ path, size: 5 }]);
  // Without an id, all notes that Cleo can see go.
  await maker.rpc.bots.forget({ key });
  expect(await owner.rpc.bots.memories({ key })).toEqual([]);
});

test('a remix begins with the files of the bot that it was made from', async () => {
  const { channelId, key, path, maker, owner } = await makePrivateBot();
  const [source] = await maker.rpc.bots.mine();
  const text = `/bot remix ${source?.name} draw two boats`;
  await maker.rpc.bots.command({ channelId, text });
  // Cleo has two bots now, and the copy is the one whose id isn't the first one's. If none was
  // made, the job below is undefined and the test fails.
  const copy = (await maker.rpc.bots.mine()).find(({ id }) => id !== key);
  expect(copy?.job).toBe('draw two boats');
  // This size is 6, not the 5 of the source: Æ takes two bytes in UTF-8 and the other four
  // characters one each. The copy's size is thus counted from its contents.
  expect(await maker.rpc.bots.files({ key: copy?.id ?? '' })).toEqual([
    { path, size: Buffer.byteLength('Æ oar') },
  ]);

  // Cleo reads along there, but the owner's bot isn't hers.
  await owner.rpc.bots.command({ channelId, text: '/bot sing' });
  const [other] = await owner.rpc.bots.mine();
  await expect(
    maker.rpc.bots.command({ channelId, text: `/bot remix ${other?.name} sing along` }),
  ).rejects.toMatchObject({ code: 'FORBIDDEN' });
});

test("a bot's files come out as they are, one by one or all together", async () => {
  const { key, path, maker, stranger } = await makePrivateBot();
  // Everybody fetches from their own address, so the same upload key can be tried as different
  // people.
  const load = async ({ address }: typeof maker, { key: upload }: { key: string }) =>
    fetch(`${address}/api/uploads/${upload}/x`);

  expect(await maker.rpc.bots.peek({ key, path })).toEqual({ text: 'Æ oar' });
  const copy = await maker.rpc.bots.file({ key, path });
  expect(copy.name).toBe('<b>&.txt');
  expect(await (await load(maker, copy)).text()).toBe('Æ oar');
  // Knowing the key of a download isn't enough to fetch it.
  expect((await load(stranger, copy)).ok).toBe(false);

  const all = await load(maker, await maker.rpc.bots.archive({ key }));
  const unpacked = unzipSync(new Uint8Array(await all.arrayBuffer()));
  // The leading "/workspace/" is gone from the archive, while the folder and the odd characters
  // stay.
  expect(Object.keys(unpacked)).toEqual(['a/<b>&.txt']);
  expect(new TextDecoder().decode(unpacked['a/<b>&.txt'])).toBe('Æ oar');
});

test('its terminal tells of its steps, but not to those who cannot read where it made them', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const [pip] = await ann.rpc.bots.reachable();
  const key = pip?.id ?? '';
  // What Ben can see before Ann asks for anything; the end of the test compares with it.
  const before = (await ben.rpc.bots.activity({ key }))?.steps ?? [];
  expect(before.at(-1)).toMatchObject({ tool: 'find', arg: 'router', status: 'done' });

  // Ann's own chat with the bot is a place that Ben can't read, so what runs there has to stay
  // hidden from him.
  const { dmId } = await ann.rpc.bots.chat({ key });
  await ann.rpc.messages.send({ channelId: dmId, text: 'take stock' });
  // Waits until the bot is seen working before it waits for the end. Polling for false at once
  // could pass before the reply has begun.
  await expect.poll(async () => (await ann.rpc.bots.activity({ key }))?.working).toBe(true);
  expect((await ben.rpc.bots.activity({ key }))?.working).toBe(false);
  await expect.poll(async () => (await ann.rpc.bots.activity({ key }))?.working).toBe(false);
  expect((await ann.rpc.bots.activity({ key }))?.steps.length).toBeGreaterThan(before.length);
  // Ann's list has grown, yet Ben's is exactly as before: the new steps don't show even without
  // their output.
  expect((await ben.rpc.bots.activity({ key }))?.steps).toEqual(before);
});

test('a bot comes into a further channel with its maker alone, and leaves for good', async () => {
  const { serverId, key, owner, maker, other } = await makePrivateBot();
  // No access is set for this channel, so Ben can read it, unlike the one where the bot was made.
  const channelId = await owner.rpc.channels.create({ serverId, name: 'harbour', type: 'text' });
  await expect(other.rpc.bots.addToRoom({ channelId, key })).rejects.toThrow();
  await maker.rpc.bots.addToRoom({ channelId, key });
  // Ben knows the bot from here on, but meeting it gives him no right to its model or files.
  expect(await other.rpc.bots.list({ room: serverId })).toMatchObject([
    { id: key, canEditModel: false, canReadFiles: false },
  ]);
  // An empty list where null came before: he may know of the bot now, but not of steps made where
  // he can't read.
  expect(await other.rpc.bots.activity({ key })).toMatchObject({ steps: [] });

  await owner.rpc.bots.remove({ key });
  expect(await other.rpc.bots.list({ room: serverId })).toEqual([]);
  // The maker too gets null once the owner has removed it.
  expect(await maker.rpc.bots.activity({ key })).toBeNull();
});
