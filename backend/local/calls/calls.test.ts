/*
 * Runs whole calls against a real local backend: RPC for who is in voice, HTTP for lines to the
 * relay, a socket for sync. openHall sets up a server with two voice channels, and openTalks adds
 * two conversations on top of it. A person first opens a line and then announces it, and only the
 * announce makes them show in the rosters. The clock is a number that pass() moves forward, while
 * the backend's sweep also runs on a real timer, so what runs out is awaited with expect.poll.
 */
import { randomBytes } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { BackendOptions } from '#backend/local/start-backend.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

/**
 * Both types are derived from what newBackend returns, so they follow the helper when it changes.
 */
type Backend = Awaited<ReturnType<typeof newBackend>>;
type Person = ReturnType<Backend['join']>;

/** Opens a line to the relay, as a window does before it announces itself. */
async function openLine({ address }: Person, room: string, replaces?: string): Promise<string> {
  // A missing replaces is dropped by JSON.stringify, so the body is then just {}.
  const answer = await fetch(`${address}/api/voice/sfu/sessions?room=${room}`, {
    method: 'POST',
    body: JSON.stringify({ replaces }),
  });
  const { session, error } = await answer.json();
  // A refusal arrives as JSON, not as a failed fetch. Thrown here, its message can be matched with
  // rejects.toThrow.
  if (error) throw new Error(error.message);
  return session;
}

const SECOND = 1_000;

/** A server with two voice channels. Time passes as the test tells. */
async function openHall(options?: BackendOptions) {
  // The clock stands still between calls of pass(), so two things done in a row may carry the same
  // millisecond. Options are spread after it and could bring a clock of their own.
  let time = Date.now();
  const backend = await newBackend({ now: () => time, ...options });
  const [ann, ben, cat] = ['ann', 'ben', 'cat'].map((name) => backend.join(name)) as [
    Person,
    Person,
    Person,
  ];
  // Ann creates the server and so is its owner; the other two come in by her invite as plain
  // members.
  const { serverId } = await ann.rpc.servers.create({ name: 'Choir' });
  const code = await ann.rpc.invites.create({ serverId });
  for (const one of [ben, cat]) await one.rpc.invites.join({ code });
  const found = (name: string) => ann.rpc.channels.create({ serverId, name, type: 'voice' });
  const [hall, yard] = [await found('hall'), await found('yard')];

  // Opens a line and announces it, in the order a window does. The returned announce renews the
  // same line's lease, and called without arguments it leaves tracks and live as they were.
  async function enter(person: Person, channelId = hall) {
    const peer = await openLine(person, channelId);
    const announce = (more: object = {}) => person.rpc.voice.joined({ channelId, peer, ...more });
    await announce({ tracks: {} });
    return { peer, announce };
  }
  // Asked through Cat, so it only works while she is a member who sees the channels. A channel
  // with nobody in it has no entry in the roster, which reads as an empty list here.
  const inVoice = async () => {
    const roster = await cat.rpc.voice.roster({ serverId });
    const names = (id: string) => roster[id]?.map(({ name }) => name) ?? [];
    return { hall: names(hall), yard: names(yard) };
  };
  // Moves the clock and nothing else. A lapsed line goes at the backend's next look, which comes
  // with a hub event or within about a second of real time.
  const pass = (ms: number) => {
    time += ms;
  };
  return { backend, ann, ben, cat, serverId, hall, yard, enter, inVoice, pass };
}

const DISCONNECTED = 'You were disconnected from voice';

test('whoever announces themselves is in the channel, for as long as they do', async () => {
  const { ann, ben, serverId, hall, enter, inVoice, pass } = await openHall();
  const { peer, announce } = await enter(ann);
  const second = await enter(ann);
  await enter(ben);
  // Ann has two lines in the hall but is named once: the roster counts people, not windows.
  expect(await inVoice()).toEqual({ hall: ['ann', 'ben'], yard: [] });

  await announce({ tracks: { mic: 'voice' }, live: true });
  // What isn't said again stays.
  await announce();
  const listed = await ben.rpc.voice.sfuTracks({ channelId: hall, serverId });
  // The track list goes by line, unlike the roster: two of Ann's and one of Ben's.
  expect(listed).toHaveLength(3);
  expect(listed[0]).toEqual({
    session: peer,
    userId: ann.id,
    name: 'ann',
    tracks: { mic: 'voice' },
  });
  // Ann is live although only the first of her two windows said so.
  expect((await ben.rpc.voice.roster({ serverId }))[hall]).toMatchObject([
    { name: 'ann', live: true, mute: false, deaf: false },
    { name: 'ben', live: false },
  ]);

  await ann.rpc.voice.left({ peer: second.peer });
  // A lease lasts 50 s. Ann renews hers at 45 s, which carries it to 95 s, while Ben's still ends
  // at 50 s. At 51 s only he has run out.
  pass(45 * SECOND);
  await announce();
  pass(6 * SECOND);
  await expect.poll(async () => (await inVoice()).hall).toEqual(['ann']);
  // Nobody puts somebody else out.
  await ben.rpc.voice.left({ peer });
  expect((await inVoice()).hall).toEqual(['ann']);
  // With her second window gone already, this was Ann's last line, so now she is out of the hall
  // as a person too.
  await ann.rpc.voice.left({ peer });
  expect((await inVoice()).hall).toEqual([]);
});

test('whoever is cut off is waited for, but not whose program has ended', async () => {
  const { ann, ben, enter, inVoice, pass } = await openHall();
  const { socket } = await openSocket(ann.address, '/sync');
  await enter(ann);
  const { announce } = await enter(ben);
  let passed = 0;
  async function inHallAfter(seconds: number) {
    // Ben's announce renews his own lease at each step, so only Ann's line can lapse here. The
    // running total makes a new track name every time, since an announce equal to the last one
    // fires nothing.
    pass(seconds * SECOND);
    passed += seconds;
    // What is news makes the backend look.
    await announce({ tracks: { mic: `${passed}` } });
    return (await inVoice()).hall;
  }
  // As an outage shows here: nothing comes any more, and nothing ends.
  expect(await inHallAfter(25)).toEqual(['ann', 'ben']);
  // The end of Ann's sync socket casts doubt on the call lines of the same session. Silence that
  // was put up with for 25 s now counts against her.
  socket.terminate();
  await expect.poll(() => inHallAfter(1)).toEqual(['ben']);
  // Her lease would have held until 50 s. Gone before 40 s, she was dropped for the ended program
  // and not for the lapsed lease.
  expect(passed).toBeLessThan(40);
});

test('an announce that changes nothing tells nobody', async () => {
  const { ann, enter, serverId } = await openHall();
  const { announce } = await enter(ann);
  const { frames, send } = await openSocket<SyncRequest>(ann.address, '/sync');
  send({ type: 'listen', id: 1, topics: [`voice:server:${serverId}`] });
  // The first frame shows that the subscription stands. Announcing before that could miss the
  // event and prove nothing.
  await expect.poll(() => frames).toHaveLength(1);
  // Equal to what enter() announced, since live defaults to false. Only the new track in the next
  // announce is news, so exactly one more frame may come.
  await announce({ tracks: {}, live: false });
  await announce({ tracks: { mic: 'voice' } });
  await ann.rpc.voice.roster({ serverId });
  await expect.poll(() => frames.slice(1)).toMatchObject([{ type: 'topics' }]);
});

test('a line obeys its owner alone, in a call that they may be in', async () => {
  const { ann, ben, cat, hall, yard, enter, serverId } = await openHall();
  const { peer } = await enter(ann);
  await expect(openLine(ben, 'nowhere')).rejects.toThrow("That call isn't there any more");
  const talk = await ann.rpc.dms.open({ userId: ben.id });
  // The conversation exists, but Cat isn't part of it. She gets the same answer as for a call that
  // doesn't exist, so it doesn't tell her that there is one.
  await expect(openLine(cat, `dm:${talk}`)).rejects.toThrow("That call isn't there any more");

  const ask = async ({ address }: Person, path: string, body: object, room = hall) => {
    const url = `${address}/api/voice/sfu/sessions/${path}?room=${room}`;
    const answer = await fetch(url, { method: 'POST', body: JSON.stringify(body) });
    return { status: answer.status, ...(await answer.json()) };
  };
  // A line is found only by its owner and under its own room. Ben fails on the first count, and
  // Ann herself on the second when she names the yard.
  for (const wish of ['send', 'receive', 'answer', 'close']) {
    expect(await ask(ben, `${peer}/${wish}`, {})).toMatchObject({ status: 404 });
    expect(await ask(ann, `${peer}/${wish}`, {}, yard)).toMatchObject({ status: 404 });
  }
  // The offer has no media section, so nothing in it answers to mid 0.
  const odd = { offer: 'v=0', tracks: [{ mid: '0', name: 'voice' }] };
  expect(await ask(ann, `${peer}/send`, odd)).toMatchObject({ status: 400 });
  expect(await ask(ann, `${peer}/receive`, { tracks: 'all' })).toMatchObject({ status: 400 });

  // Ending somebody else's line is answered like any other end but does nothing; the listing below
  // still finds Ann's.
  expect(await ask(ben, `${peer}/end`, {})).toEqual({ status: 200 });
  // Announced by somebody else it changes nothing.
  await ben.rpc.voice.joined({ channelId: hall, peer, tracks: { mic: 'mine' } });
  const [listed] = await ben.rpc.voice.sfuTracks({ channelId: hall, serverId });
  expect(listed).toMatchObject({ userId: ann.id, tracks: {} });
});

test('moderators silence, move and disconnect those below them', async () => {
  const { ann, ben, cat, serverId, hall, yard, enter, inVoice, pass } = await openHall();
  const at = { serverId, userId: ben.id };
  // Ben is a member but has no line yet, so there is nothing to disconnect.
  await expect(ann.rpc.voice.disconnect(at)).rejects.toThrow("They aren't in voice any more");
  const line = await enter(ben);
  const owner = { serverId, userId: ann.id };
  await expect(cat.rpc.voice.moderate({ ...owner, mute: true })).rejects.toThrow("can't do that");
  // Nobody stands above the owner, who may still go first.
  await ann.rpc.voice.moderate({ ...owner, mute: true });
  expect(await ann.rpc.voice.mine({ serverId })).toMatchObject({ mute: true });

  await ann.rpc.voice.moderate({ ...at, mute: true });
  await ann.rpc.voice.moderate({ ...at, deaf: true });
  expect(await ben.rpc.voice.mine({ serverId })).toEqual({ mute: true, deaf: true });
  await ann.rpc.voice.moderate({ ...at, mute: false });
  await ann.rpc.voice.moderate({ ...at, deaf: false });
  await ann.rpc.members.timeout({ serverId, memberId: ben.id, minutes: 1 });
  // A timeout mutes by itself: the moderator's own mute was lifted just before, and lifting it
  // again is refused while the timeout runs.
  expect(await ben.rpc.voice.mine({ serverId })).toEqual({ mute: true, deaf: false });
  await expect(ann.rpc.voice.moderate({ ...at, mute: false })).rejects.toThrow('timed out');
  // The timeout ends at 60 s but the lease at 50 s. Announcing at 45 s keeps the line until 95 s,
  // so at 61 s Ben is still in the hall and can be heard again.
  pass(45 * SECOND);
  await line.announce();
  pass(16 * SECOND);
  expect(await ben.rpc.voice.mine({ serverId })).toEqual({ mute: false, deaf: false });

  // The move is only a wish that Ben's window has to follow. Until then he stays listed in the
  // hall, silent.
  await ann.rpc.voice.move({ ...at, channelId: yard });
  const { move } = await ben.rpc.voice.mine({ serverId });
  expect(move).toMatchObject({ channelId: yard, channelName: 'yard' });
  // One who doesn't follow is out soon.
  expect(await inVoice()).toEqual({ hall: ['ben'], yard: [] });
  // Ben has 10 s to follow. His lease has more than 20 s left, so it is the move that puts him
  // out.
  pass(11 * SECOND);
  await expect.poll(async () => (await inVoice()).hall).toEqual([]);
  await expect(line.announce()).rejects.toThrow(DISCONNECTED);
  // The move has expired by now, so confirming it finds nothing to settle and must do no harm.
  await ben.rpc.voice.moved({ serverId, at: move?.at ?? 0 });
  expect(await ben.rpc.voice.mine({ serverId })).toEqual({ mute: false, deaf: false });

  const next = await enter(ben, yard);
  await ann.rpc.voice.disconnect(at);
  expect((await inVoice()).yard).toEqual([]);
  // Being sent out marks the line, not the person, which is why a fresh line gets in right after.
  await expect(next.announce()).rejects.toThrow(DISCONNECTED);
  // They may come again.
  await enter(ben, yard);
  expect((await inVoice()).yard).toEqual(['ben']);

  // Whoever is on their way to another channel doesn't get there.
  const peer = await openLine(ben, hall);
  // This has to catch two lines: the one in the yard and the one opened for the hall but not
  // announced yet. Missing the second would let Ben slip into the hall a moment later.
  await ann.rpc.voice.disconnect(at);
  await expect(ben.rpc.voice.joined({ channelId: hall, peer })).rejects.toThrow(DISCONNECTED);
  expect(await inVoice()).toEqual({ hall: [], yard: [] });
});

test('the last of several moves stands, wherever somebody is on their way', async () => {
  const { ann, ben, serverId, hall, yard, enter } = await openHall();
  const moveTo = (channelId: string) => ann.rpc.voice.move({ serverId, userId: ben.id, channelId });
  const moved = async () => (await ben.rpc.voice.mine({ serverId })).move;
  const { peer } = await enter(ben);
  // The clock stands still in this test, so each move is stamped one later than the last: T for
  // the yard, T+1 for the hall. The stamps tell them apart.
  await moveTo(yard);
  const first = await moved();
  await moveTo(hall);
  // Ben is in the hall already, so there is nowhere to send him. The decision is still held, which
  // matters once he turns up in the yard.
  expect(await moved()).toBeUndefined();

  // Their window had seen the first one, and follows it.
  await ben.rpc.voice.moved({ serverId, at: first?.at ?? 0 });
  await ben.rpc.voice.left({ peer });
  // His confirmation carried the first move's stamp and didn't match the newer one, which is
  // therefore still new. Arriving in the yard renews it and sends him back. Had the stamps been
  // equal, it would count as seen and be dropped here.
  const away = await enter(ben, yard);
  const back = await moved();
  expect(back).toMatchObject({ channelId: hall });
  await ben.rpc.voice.moved({ serverId, at: back?.at ?? 0 });
  await ben.rpc.voice.left({ peer: away.peer });
  // They are in neither channel now.
  await moveTo(yard);
  const again = await enter(ben, hall);
  expect(await moved()).toMatchObject({ channelId: yard });
  await ben.rpc.voice.left({ peer: again.peer });
  // Reaching the channel he was sent to marks the move as followed. The next arrival elsewhere
  // then drops it, so he isn't pulled back.
  await enter(ben, yard);

  // Once they have followed, they may go where they like.
  await enter(ben, hall);
  expect(await moved()).toBeUndefined();
});

test('whoever loses the channel is out at once', async () => {
  const { ann, ben, cat, serverId, hall, enter, inVoice } = await openHall();
  const [bens, cats] = [await enter(ben), await enter(cat)];
  await ann.rpc.members.remove({ serverId, memberId: ben.id });
  expect((await inVoice()).hall).toEqual(['cat']);
  // Ben is told that he was disconnected, not that the call is missing: the mark on his line is
  // checked before his right to the room.
  await expect(bens.announce()).rejects.toThrow(DISCONNECTED);
  await ann.rpc.channels.setAccess({ serverId, channelId: hall, private: true, viewers: [] });
  await expect(cats.announce()).rejects.toThrow(DISCONNECTED);
  // Asked as Ann, since Cat no longer sees the hall. A roster without anybody has no keys at all.
  expect(await ann.rpc.voice.roster({ serverId })).toEqual({});
  // A new line doesn't get around the lost right, as it would after a mere disconnect.
  await expect(enter(cat)).rejects.toThrow();
});

test('a line that takes the place of a broken one shows in its stead', async () => {
  const { ann, hall, serverId, enter } = await openHall();
  const { peer } = await enter(ann);
  const next = await openLine(ann, hall, peer);
  const sessions = async () =>
    (await ann.rpc.voice.sfuTracks({ channelId: hall, serverId })).map(({ session }) => session);
  // The new line is open but hasn't been announced, so the broken one keeps its place and Ann
  // doesn't vanish in between.
  expect(await sessions()).toEqual([peer]);
  await ann.rpc.voice.joined({ channelId: hall, peer: next });
  expect(await sessions()).toEqual([next]);
  // The relay was started anew: the window comes with another line by itself.
  await ann.rpc.voice.joined({ channelId: hall, peer });
  expect(await sessions()).toEqual([next]);
});

/** As a browser would write it, cut down to what counts. */
const OFFER = [
  'v=0',
  'm=audio 9 UDP/TLS/RTP/SAVPF 111',
  'a=ice-ufrag:abcd',
  'a=ice-pwd:abcdefghijklmnopqrstuvwx',
  `a=fingerprint:sha-256 ${Array(32).fill('AB').join(':')}`,
  'a=mid:0',
  'a=rtpmap:111 opus/48000/2',
  'a=ssrc:1234 cname:ann',
  '',
].join('\r\n');

test('the relay is reached on this machine alone, and nonsense does it no harm', async () => {
  const { ann, hall, enter, inVoice } = await openHall();
  const { peer } = await enter(ann);
  const url = `${ann.address}/api/voice/sfu/sessions/${peer}/send?room=${hall}`;
  const body = JSON.stringify({ offer: OFFER, tracks: [{ mid: '0', name: 'voice' }] });
  const { answer } = await (await fetch(url, { method: 'POST', body })).json();
  // The two groups pick address and port out of each candidate line. There must be a single one,
  // on the loopback address.
  const candidates = [...answer.matchAll(/a=candidate:\S+ \S+ \S+ \S+ (\S+) (\d+)/g)];
  expect(candidates.map(([, address]) => address)).toEqual(['127.0.0.1']);

  const socket = createSocket('udp4');
  const port = Number(candidates[0]?.[2]);
  // What begins like a binding request, a handshake or a packet of sound is looked at more closely.
  const begins = [
    [0, 1, 0, 8, 0x21, 0x12, 0xa4, 0x42],
    [22, 254, 253],
    [0x80, 111],
    [0x80, 200],
    [],
  ];
  // Lengths run from 0 to 199 and the five beginnings take turns. In round 5 the beginning has
  // eight bytes but the packet only five, so it is cut to fit; set() would throw otherwise.
  for (let round = 0; round < 500; round++) {
    const nonsense = randomBytes(round % 200);
    nonsense.set((begins[round % begins.length] ?? []).slice(0, nonsense.length));
    await new Promise((sent) => socket.send(nonsense, port, '127.0.0.1', sent));
  }
  socket.close();
  // Ann is still listed, and the backend still answers, after all 500 packets.
  expect((await inVoice()).hall).toEqual(['ann']);
});

test('a call that is over leaves no port open, however it ended', async () => {
  // Counts the UDP sockets open in this process. The backend runs in it too, so its relay's
  // sockets are among them.
  const ports = () => process.getActiveResourcesInfo().filter((name) => name === 'UDPWrap').length;
  const { backend, ann, ben, cat, hall, enter, pass } = await openHall();
  const before = ports();
  const lines = await Promise.all([ann, ann, ben, cat, cat].map((person) => enter(person)));
  await openLine(ben, hall);
  // Five announced lines and the one that Ben only opened: a socket is taken when a line opens,
  // not when it is announced.
  expect(ports()).toBe(before + 6);

  // Two ways to hang up, by RPC and by the relay's own route, each have to free one socket: 6 - 2
  // = 4.
  await ann.rpc.voice.left({ peer: lines[0]?.peer ?? '' });
  await fetch(`${ann.address}/api/voice/sfu/sessions/${lines[1]?.peer}/end?room=${hall}`, {
    method: 'POST',
  });
  await expect.poll(ports).toBe(before + 4);
  // At 51 s the other four leases have run out. The unannounced line goes with them, since its
  // lease began when it was opened.
  pass(51 * SECOND);
  await expect.poll(ports).toBe(before);
  // A fresh line, so that closing the backend has a socket to free.
  await enter(ann);
  await backend.close();
  await expect.poll(ports).toBe(before);
});

/** Two people and a group of three, by what each of them sees of a call. */
async function openTalks(options?: BackendOptions) {
  // The enter returned below replaces the hall's: it joins a conversation and gives back a
  // function that hangs up.
  const hall = await openHall(options);
  const { ann, ben, cat } = hall;
  const pair = await ann.rpc.dms.open({ userId: ben.id });
  const group = await ann.rpc.dms.createGroup({ userIds: [ben.id, cat.id] });
  async function enter(person: Person, dmId: string) {
    const peer = await openLine(person, `dm:${dmId}`);
    await person.rpc.voice.dmJoined({ dmId, peer, tracks: {} });
    return () => person.rpc.voice.left({ peer });
  }
  const rings = async (person: Person) => (await person.rpc.voice.rings()).map(({ dmId }) => dmId);
  return { ...hall, pair, group, enter, rings };
}

test('a ring ends when it is answered, declined or taken back', async () => {
  const { ann, ben, cat, pair, group, enter, rings } = await openTalks();
  const call = () => ann.rpc.voice.ring({ dmId: pair });
  await call();
  expect(await ben.rpc.voice.rings()).toMatchObject([{ from: { id: ann.id, name: 'ann' } }]);
  // Ringing doesn't put the caller into the call, so there are no peers yet.
  expect(await ann.rpc.voice.dm({ dmId: pair })).toEqual({ ring: { by: ann.id }, peers: [] });
  // It shows to somebody who was never written to.
  expect((await ben.rpc.dms.list()).map(({ id }) => id)).toContain(pair);

  await ben.rpc.voice.decline({ dmId: pair });
  expect(await ann.rpc.voice.dm({ dmId: pair })).toEqual({ peers: [] });
  await call();
  // The caller declining their own ring takes it back.
  await ann.rpc.voice.decline({ dmId: pair });
  expect(await rings(ben)).toEqual([]);

  const leave = await enter(ann, pair);
  await call();
  const hangUp = await enter(ben, pair);
  expect(await rings(ben)).toEqual([]);
  expect(await ann.rpc.voice.dm({ dmId: pair })).toEqual({
    peers: [{ id: ann.id }, { id: ben.id }],
  });
  await hangUp();
  await call();
  // Ann is in the call while she rings, so her leaving ends the ring as well.
  await leave();
  expect(await rings(ben)).toEqual([]);

  await ann.rpc.voice.ring({ dmId: group });
  await ben.rpc.voice.decline({ dmId: group });
  // In a group, declining speaks for one person: Ben's ring stops and Cat's goes on.
  expect([await rings(ben), await rings(cat)]).toEqual([[], [group]]);
});

test('a ring falls silent after 30 s, and the caller still sees it for a while', async () => {
  const { ann, ben, pair, rings, pass } = await openTalks();
  await ann.rpc.voice.ring({ dmId: pair });
  pass(31 * SECOND);
  // At 31 s it has stopped for Ben but still shows to Ann; at 46 s it is gone for her too.
  await expect.poll(() => rings(ben)).toEqual([]);
  expect(await ann.rpc.voice.dm({ dmId: pair })).toMatchObject({ ring: { by: ann.id } });
  pass(15 * SECOND);
  await expect.poll(() => ann.rpc.voice.dm({ dmId: pair })).toEqual({ peers: [] });
});

test('a ring goes on through a restart, unless that took too long', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const { backend, ann, ben, pair, enter } = await openTalks({ folder });
  await enter(ann, pair);
  await ann.rpc.voice.ring({ dmId: pair });
  // Closing cuts Ann's line without reporting that she left. A reported leave would have ended the
  // ring, as hanging up does.
  await backend.close();

  const again = await newBackend({ folder });
  // The same tokens are used against the new backend's address, so these are the same people after
  // the restart.
  const of = ({ token }: Person, { address } = again) =>
    createRpc({ baseUrl: `${address}/${token}` }).voice;
  expect(await of(ben).rings()).toMatchObject([{ dmId: pair, from: { id: ann.id } }]);
  // The ring was kept in the folder, but lines live in memory, so Ann is no longer a peer.
  expect(await of(ann).dm({ dmId: pair })).toEqual({ ring: { by: ann.id }, peers: [] });
  await again.close();

  // A day later by its clock, the ring is long over and must not sound when the backend starts.
  const nextDay = await newBackend({ folder, now: () => Date.now() + 86_400_000 });
  expect(await of(ben, nextDay).rings()).toEqual([]);
});

test('two who call each other at once are both let in', async () => {
  const { ann, ben, pair, enter } = await openTalks();
  await ann.rpc.voice.ring({ dmId: pair });
  await ben.rpc.voice.ring({ dmId: pair });
  await enter(ben, pair);
  // Its end would read as declined to Ben, who sees nobody yet.
  expect(await ben.rpc.voice.dm({ dmId: pair })).toMatchObject({ ring: { by: ann.id } });
  await enter(ann, pair);
  expect((await ben.rpc.voice.dm({ dmId: pair })).peers).toHaveLength(2);
});

test('whoever was blocked rings nobody', async () => {
  const { ann, ben, cat, pair, group, rings } = await openTalks();
  await ben.rpc.users.block({ userId: ann.id });
  await expect(ann.rpc.voice.ring({ dmId: pair })).rejects.toThrow("You can't write to them.");
  // A block stops the ring between two people, but in a group it only keeps it from the one who
  // blocked.
  await ann.rpc.voice.ring({ dmId: group });
  expect([await rings(ben), await rings(cat)]).toEqual([[], [group]]);
  await expect(cat.rpc.voice.ring({ dmId: pair })).rejects.toMatchObject({ status: 404 });
});
