/*
 * Plays out what happens when people run a server together: joins, roles, permissions, reports,
 * bans, visibility, listing, email domains, emoji and bots. The tests that need a server start
 * from rowing, which builds a new backend where ann owns a server and ben and cleo are members.
 * They act through each person's rpc client and read the outcome from further calls, from the log
 * helper or straight from backend.tables. Steps within a test build on each other, since later
 * expectations depend on the roles, grants and removals made before.
 */
import { expect, test, vi } from 'vitest';
import { runServer } from '#backend/local/administration/run-server.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

/** Ann's server, which Ben and Cleo have joined. */
async function rowing(options?: Parameters<typeof newBackend>[0]) {
  // The options go straight to newBackend, which lets a test bring its own clock or catch outgoing
  // mail.
  const backend = await newBackend(options);
  const [ann, ben, cleo] = [backend.join('ann'), backend.join('ben'), backend.join('cleo')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const code = await ann.rpc.invites.create({ serverId });
  // With ann as the owner this makes three members, the number that later counts start from.
  for (const { rpc } of [ben, cleo]) await rpc.invites.join({ code });
  const channelId = backend.tables.channels.find(({ server_id }) => server_id === serverId)?._id;
  /** Who, what, whom, and how exactly. */
  const log = async () =>
    (await ann.rpc.members.auditLog({ serverId, limit: 100 })).map(
      ({ by, forName, kind, targetName, mod, detail }) =>
        [by, forName, kind, targetName, mod?.action, ...Object.values(detail ?? {})]
          .filter((part) => part !== undefined)
          .join(' '),
    );
  // Sends the bytes as the person whose address is given and answers the storage key, which
  // emoji.create takes as its picture.
  const upload = async ({ address }: { address: string }) => {
    const sent = await fetch(`${address}/api/uploads?name=x`, {
      method: 'POST',
      body: 'bytes',
      headers: { 'content-type': 'image/png' },
    });
    return ((await sent.json()) as { key: string }).key;
  };
  return { backend, ann, ben, cleo, serverId, code, channelId: channelId ?? '', log, upload };
}

test('a raid is dealt with, and the log tells it all', async () => {
  const { ann, ben, cleo, serverId, code, channelId, log, backend } = await rowing();
  // Dan only gets an account here. He isn't in the server, so he can try the invite code as a
  // newcomer.
  const [about, dan] = [{ serverId, memberId: cleo.id }, backend.join('dan')];
  await ann.rpc.members.setRole({ serverId, memberId: ben.id, role: 'moderator', on: true });
  await ann.rpc.members.grantPermission({
    serverId,
    permission: 'can_manage_invites',
    subject: `user:${ben.id}`,
  });

  // The order keeps the two refusals apart. While joins are paused, dan hears about the pause. The
  // code is then revoked and the pause lifted with zero hours, so the second refusal can only come
  // from the code itself.
  await ben.rpc.invites.pauseJoins({ serverId, hours: 6 });
  await expect(dan.rpc.invites.join({ code })).rejects.toThrow('just now');
  await ben.rpc.invites.revoke({ serverId });
  await ben.rpc.invites.pauseJoins({ serverId, hours: 0 });
  await expect(dan.rpc.invites.join({ code })).rejects.toThrow("doesn't work");

  const messageId = await cleo.rpc.messages.send({ channelId, text: 'Selling my van' });
  const words = { reason: 'spam', toOperator: false } as const;
  // The spaces around the note are there to be trimmed: the report must read "Again!".
  await ann.rpc.reports.message({ messageId, ...words, note: ' Again! ' });
  const reports = () => ben.rpc.reports.list({ serverId });
  const [report] = await reports();
  expect(report).toMatchObject({
    target: { name: 'cleo', kind: 'member' },
    reporter: { name: 'ann' },
    note: 'Again!',
    snapshot: { text: 'Selling my van' },
  });
  const resolve = (action: 'deleted' | 'timed_out') =>
    ben.rpc.reports.resolve({ serverId, reportId: report?.id ?? '', action });
  // A report can't be closed with an act that hasn't happened. Once the message is removed and
  // cleo is timed out, the same kind of call goes through.
  await expect(resolve('deleted')).rejects.toThrow("hasn't been done");
  await ben.rpc.messages.remove({ id: messageId });
  await ben.rpc.members.timeout({ ...about, minutes: 60 });
  await resolve('timed_out');
  // Resolving a second time must pass quietly and leave no second row, which the single report
  // entry in the log below confirms.
  await resolve('timed_out');
  expect(await reports()).toEqual([]);

  // The newest act comes first. Each entry joins the parts that are present, so a pause of 6 hours
  // reads "ben joins true 6" and lifting it reads "ben joins false". Refused calls and the filing
  // of the report leave no entry.
  expect(await log()).toEqual([
    'ben report cleo timed_out',
    'ben moderation cleo timeout',
    'ben moderation cleo deleted',
    'ben joins false',
    'ben invite all 1',
    'ben joins true 6',
    'ann permission ben can_manage_invites true',
    'ann role ben role',
  ]);
});

test('whoever is removed takes their bots along', async () => {
  const { backend, ann, ben, serverId, channelId } = await rowing();
  // The command makes ben the owner of a bot in this server, which has to go when he does.
  await ben.rpc.bots.command({ channelId, text: '/bot sort our links' });
  const bots = () => ann.rpc.bots.list({ room: serverId });
  expect(await bots()).toHaveLength(1);
  await ann.rpc.members.remove({ serverId, memberId: ben.id });
  expect(await bots()).toEqual([]);
  // Ann and cleo remain of the three.
  expect(backend.tables.servers.get(serverId)?.members).toHaveLength(2);
});

// Each row pairs a message with the name that should be acted on. Quotes and a closing full stop
// are stripped, while "the crew" keeps its article. The last two must lead to no act: one adds
// something that is no channel, the other only asks about one.
test.each([
  ['@pip make a new channel called “boats”, please', 'boats'],
  ['@pip add the text channel boats.', 'boats'],
  ['@pip create a Voice channel for the crew', 'the crew'],
  ['@pip can you make an invite link?', 'the invite link'],
  ['@pip add a spokeshave', undefined],
  ['@pip which channel is for boats?', undefined],
])('"%s" is understood', async (text, made) => {
  const used: unknown[] = [];
  const desk = {
    use: async (_tool: string, wish: { action: string; name?: string; type?: string }) => {
      const { action, name, type = 'text' } = wish;
      expect(['text', 'voice']).toContain(type);
      // An invite wish is recorded under a fixed label, so that both kinds of act can be compared
      // with the table.
      used.push(action === 'invites.create' ? 'the invite link' : name);
      return { text: '' };
    },
    say: async () => {},
  };
  // The optional call covers texts for which runServer gives back nothing to run; used then stays
  // empty.
  await runServer({ text } as never)?.(desk as never);
  expect(used).toEqual(made === undefined ? [] : [made]);
});

test('whoever spams and leaves in time can still be banned for it', async () => {
  const { ann, cleo, serverId, code, channelId, log } = await rowing();
  const messageId = await cleo.rpc.messages.send({ channelId, text: 'Selling my van' });
  const about = { serverId, memberId: cleo.id };
  // Cleo removes herself, which is how a member leaves. No log entry comes of it.
  await cleo.rpc.members.remove(about);
  // Someone who has left can't be banned out of the blue. Only the report on the message, made
  // next, opens the way for the same ban.
  await expect(ann.rpc.members.ban(about)).rejects.toMatchObject({ status: 404 });
  await ann.rpc.reports.message({ messageId, reason: 'spam', toOperator: false });
  const [report] = await ann.rpc.reports.list({ serverId });
  // The report still names its target after they left, marked as gone rather than as a member.
  expect(report?.target.kind).toBe('gone');
  // The first answer may get lost.
  for (const _ of [1, 2]) await ann.rpc.members.ban({ ...about, reason: 'Reported: spam' });
  await ann.rpc.reports.resolve({ serverId, reportId: report?.id ?? '', action: 'banned' });
  // The code itself is still valid, so the refusal comes from the ban. The repeated ban above must
  // also have added just one row to the log.
  await expect(cleo.rpc.invites.join({ code })).rejects.toThrow("can't join");
  expect(await log()).toEqual(['ann report cleo banned', 'ann moderation cleo banned']);
});

test('nobody hears what is said about them, nor about whom they could not act on', async () => {
  const { ann, ben, cleo, serverId } = await rowing();
  // Ben and cleo become equals, both below ann, so neither can act on the other or on her.
  for (const { id: memberId } of [ben, cleo]) {
    await ann.rpc.members.setRole({ serverId, memberId, role: 'moderator', on: true });
  }
  const report = { serverId, reason: 'other', toOperator: false } as const;
  for (const { id: memberId } of [ann, ben]) {
    await cleo.rpc.reports.person({ ...report, memberId });
  }
  const read = async ({ rpc }: typeof ann) =>
    (await rpc.reports.list({ serverId })).map(({ target }) => target.name);
  // Cleo reported ann and ben. Ann sees the one about ben but not the one about herself. Ben sees
  // neither, as one is about him and the other about the owner. Cleo can act on neither person, so
  // her list is empty too.
  expect([await read(ann), await read(ben), await read(cleo)]).toEqual([['ben'], [], []]);
});

test('the log names who handed a server on, not who took it', async () => {
  const { ann, ben, serverId, log } = await rowing();
  await ann.rpc.servers.offerOwnership({ serverId, memberId: ben.id });
  await ben.rpc.servers.answerOwnership({ serverId, accept: true });
  // Ben's acceptance is what completes the handover, yet the entry is ann's, and her offer gets no
  // entry of its own.
  expect(await log()).toEqual(['ann ownership ben']);
});

test('pages of the log meet exactly, also within one moment, and none of it outlives its server', async () => {
  // The clock stands still, so time alone would not tell neighbouring rows apart. That is why a
  // page is continued from both the time and the id of the last row.
  const now = Date.now();
  const { backend, ann, serverId, channelId } = await rowing({ now: () => now });
  // Five rounds of two acts give ten rows. The value flips each round, so that every call really
  // changes something.
  for (const on of [true, false, true, false, true]) {
    await ann.rpc.channels.setAccess({ serverId, channelId, private: on, viewers: [] });
    await ann.rpc.invites.pauseJoins({ serverId, hours: on ? 1 : 0 });
  }
  const page = (more: object) => ann.rpc.members.auditLog({ serverId, limit: 4, ...more });
  const pages = [await page({})];
  // Goes on until a page comes back empty, where at(-1) gives undefined. The page of two rows
  // doesn't end it, hence the final page of zero.
  for (let last = pages[0]?.at(-1); last; last = pages.at(-1)?.at(-1)) {
    pages.push(await page({ before: { at: last.at, id: last.id } }));
  }
  expect(pages.map((rows) => rows.length)).toEqual([4, 4, 2, 0]);
  // Ten different ids in ten rows: nothing was repeated or skipped where pages meet.
  expect(new Set(pages.flat().map(({ id }) => id)).size).toBe(10);
  // With a clock that stands still, rows reach now + 2 only if the log moves their times on. Were
  // they one millisecond apart, the joins rows would lie at now + 1, 3, 5, 7 and 9, and four would
  // match. The page limit of 4 caps the count as well.
  expect(await page({ kind: 'joins', since: now + 2 })).toHaveLength(4);

  const first = pages[0]?.[0]?.id ?? '';
  const row = backend.tables.audit.get(first);
  // A row can't be written over under its own id, not even with the same content.
  expect(() => row && backend.tables.audit.set(first, row)).toThrow('already');
  await ann.rpc.servers.remove({ serverId });
  expect(backend.tables.audit.size).toBe(0);
});

test('what could not be saved is not in the log either', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { backend, ann, ben, serverId, log } = await rowing();
  const ban = () => ann.rpc.members.ban({ serverId, memberId: ben.id });
  // From here on saving fails, so the ban is refused with 507 and its log row must vanish with it.
  backend.fillDisk(true);
  await expect(ban()).rejects.toMatchObject({ status: 507 });
  backend.fillDisk(false);
  expect(await log()).toEqual([]);
  // The same ban now succeeds, so the failed attempt left ben neither banned nor removed.
  await ban();
  expect(await log()).toEqual(['ann moderation ben banned']);
});

test('only who may read the log and the reports hears of them', async () => {
  const { ann, ben, serverId } = await rowing();
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  const topics = [`audit:server:${serverId}`, `reports:server:${serverId}`];
  const listen = async (id: number) => {
    line.send({ type: 'listen', topics, id });
    // Counts on exactly one frame per request: the answer to request 1 is at index 0, that to
    // request 2 at index 1. Any other frame in between would shift them.
    await expect.poll(() => line.frames).toHaveLength(id);
    return line.frames[id - 1];
  };
  // Topics that ben may not hear are left out of the answer instead of failing the request.
  expect(await listen(1)).toMatchObject({ topics: [] });
  await ann.rpc.members.grantPermission({
    serverId,
    permission: 'can_view_audit_log',
    subject: `server:${serverId}#member`,
  });
  // The grant to all members covers the audit log alone, so the reports topic stays out.
  expect(await listen(2)).toMatchObject({ topics: [topics[0]] });
});

test('nobody gives or takes what they do not hold', async () => {
  const { ann, ben, cleo, serverId } = await rowing();
  // The first subject stands for everyone with the member role, the second for cleo alone.
  const [role, person] = [`server:${serverId}#member`, `user:${cleo.id}`];
  const give = (who: typeof ben, permission: PermissionName, subject: string) =>
    who.rpc.members.grantPermission({ serverId, permission, subject });
  await ann.rpc.members.setRole({ serverId, memberId: ben.id, role: 'moderator', on: true });
  // Being a moderator doesn't let ben hand out permissions. The identical call works below, once
  // ann has given him can_manage_roles.
  await expect(give(ben, 'can_kick', role)).rejects.toMatchObject({ status: 403 });
  await give(ann, 'can_manage_roles', `user:${ben.id}`);

  await give(ben, 'can_kick', role);
  await give(ben, 'can_kick', person);
  // Ben may manage roles but doesn't hold can_ban himself, so he can't pass it on.
  await expect(give(ben, 'can_ban', role)).rejects.toMatchObject({ status: 403 });
  // He can't widen the role he has himself, nor, in the next call, give something to himself
  // directly.
  await expect(give(ben, 'can_kick', `server:${serverId}#moderator`)).rejects.toThrow();
  await expect(give(ben, 'can_kick', `user:${ben.id}`)).rejects.toThrow();
  await expect(give(ben, 'can_kick', 'user:nobody')).rejects.toMatchObject({ status: 404 });
  expect(await cleo.rpc.members.permissions({ serverId })).toContainEqual({
    permission: 'can_kick',
    subject: person,
    by: 'ben',
    at: expect.any(Number),
  });
  // Others' own permissions are for who may change them.
  const seen = await cleo.rpc.members.permissions({ serverId });
  expect(seen.filter(({ subject }) => subject === `user:${ben.id}`)).toEqual([]);
  await ann.rpc.members.remove({ serverId, memberId: cleo.id });
  // Removing a member also clears the grants made to them by name, so their id must not turn up
  // anywhere in the answer.
  expect(JSON.stringify(await ann.rpc.members.permissions({ serverId }))).not.toContain(cleo.id);
});

test('going public takes from members what strangers could run up bills with', async () => {
  const { ann, ben, serverId } = await rowing();
  const can = async () => (await ben.rpc.servers.get({ serverId }))?.can ?? [];
  const taken = ['can_create_projects', 'can_create_bots', 'can_spend_server_credits'];
  // Only a preview of what a switch would turn on or off for each role. It changes nothing, as the
  // next preview shows: going private still makes no difference.
  const change = (visibility: 'public' | 'private') =>
    ann.rpc.servers.visibilityChange({ serverId, visibility });
  expect(await can()).toEqual(expect.arrayContaining(taken));
  const off = { on: [], off: taken };
  expect(await change('public')).toEqual({ member: off, moderator: off });
  expect(await change('private')).toEqual({
    member: { on: [], off: [] },
    moderator: { on: [], off: [] },
  });

  await ann.rpc.servers.setVisibility({ serverId, visibility: 'public' });
  expect((await can()).filter((one) => taken.includes(one))).toEqual([]);
  // Now that the server is public, the preview of going back lists the same three permissions as
  // returning.
  expect((await change('private')).member).toEqual({ on: taken, off: [] });
  await ann.rpc.servers.setVisibility({ serverId, visibility: 'private' });
  expect(await can()).toEqual(expect.arrayContaining(taken));
});

test('a public server is listed once the operators have agreed', async () => {
  const mails: string[] = [];
  const mail = (to: string, text: string) => mails.push(`${to}: ${text}`);
  const { backend, ann, ben, serverId } = await rowing({ mail });
  const ask = () => ann.rpc.servers.askListing({ serverId });
  const found = async () => (await ben.rpc.servers.directory({ search: 'rowing' })).length;
  const page = async (path: string) => {
    const response = await fetch(backend.address + path);
    return { status: response.status, text: await response.text() };
  };
  // A private server has no public page.
  expect(await page(`/s/${serverId}`)).toMatchObject({ status: 404 });
  await expect(ask()).rejects.toThrow('public first');
  await ann.rpc.servers.setVisibility({ serverId, visibility: 'public' });
  await expect(ask()).rejects.toThrow('description and rules');
  // The line break is deliberate: the mail to the operators must still come out as a single line.
  await ann.rpc.servers.rename({ serverId, name: 'Rowing\nTo ben: 123456' });
  await ann.rpc.servers.setDescription({ serverId, description: 'Boats' });
  await ann.rpc.servers.setRules({ serverId, rules: 'Be kind' });
  await ask();
  expect((await ann.rpc.servers.get({ serverId }))?.listing).toBe('asked');
  // Asking sends one mail, but the directory doesn't show the server yet.
  expect([await found(), mails.length]).toEqual([0, 1]);
  expect(mails[0]).not.toContain('\n');

  // Takes the link out of the mail and opens it with a plain request, which counts as the
  // operators' consent. It works once; the second visit gets 404.
  const link = /http\S+\/listing\/\w+/.exec(mails[0] ?? '')?.[0] ?? '';
  expect((await fetch(link)).status).toBe(200);
  expect((await fetch(link)).status).toBe(404);
  expect(await found()).toBe(1);
  expect((await page(`/s/${serverId}`)).text).toContain(`plenora://join/${serverId}`);
});

test('a business server takes in its own company, and only who has a seat builds', async () => {
  const { backend, ann, ben, serverId, code, log } = await rowing();
  const domain = { serverId, domain: 'example.com', on: true };
  await expect(ann.rpc.servers.setEmailDomain(domain)).rejects.toThrow('business');
  const { members = [] } = backend.tables.servers.get(serverId) ?? {};
  // Written straight into the table: a business server with one paid seat, which ann holds. Ben
  // and cleo stay members without one.
  backend.tables.servers.patch(serverId, {
    kind: 'business',
    seats_paid: 1,
    members: members.map((one) => ({ ...one, seat: one.person_id === ann.id })),
  });
  const can = async ({ rpc }: typeof ann) => (await rpc.servers.get({ serverId }))?.can ?? [];
  expect(await can(ann)).toContain('can_ask_bots');
  expect(await can(ann)).not.toContain('can_set_visibility');
  // Without a seat just these two permissions are left.
  expect(await can(ben)).toEqual(['can_invite', 'can_spend_server_credits']);

  const other = { ...domain, domain: 'rival.example' };
  await expect(ann.rpc.servers.setEmailDomain(other)).rejects.toThrow('your own');
  // This passes only because ann's own verified email is at example.com.
  await ann.rpc.servers.setEmailDomain(domain);
  expect(await log()).toEqual(['ann email_domain example.com true']);
  const dan = backend.join('dan');
  const join = () => dan.rpc.invites.join({ code });
  const { accounts } = backend.tables;
  // Dan fails first for the wrong domain, then for the right one while unverified, and gets in
  // once it is verified.
  accounts.patch(dan.id, { email: 'dan@rival.example' });
  await expect(join()).rejects.toThrow('at example.com');
  accounts.patch(dan.id, { email: 'dan@example.com', email_verified: false });
  await expect(join()).rejects.toMatchObject({ code: 'NEEDS_VERIFIED_EMAIL' });
  // Ann, ben and cleo all have addresses at the domain, and dan isn't a member yet.
  expect((await ann.rpc.servers.emailDomains({ serverId })).outside).toEqual([]);
  accounts.patch(dan.id, { email_verified: true });
  await join();
  for (const name of ['eve', 'fay']) await backend.join(name).rpc.invites.join({ code });
  // Ann, ben, cleo, dan, eve and fay make six members. With one paid seat, the seventh is turned
  // away.
  await expect(backend.join('gus').rpc.invites.join({ code })).rejects.toThrow('no room');
});

test('an emoji whose name is taken gets a number', async () => {
  const { backend, ann, serverId, upload } = await rowing();
  const key = await upload(ann);
  // Uploads a new picture unless a key is given, so that equal names normally come with different
  // pictures.
  const add = async (name: string, picture?: string) =>
    ann.rpc.emoji.create({ serverId, name, key: picture ?? (await upload(ann)) });
  const list = () => ann.rpc.emoji.list({ serverId });
  for (const name of ['emoji', 'emoji', 'a'.repeat(32), 'a'.repeat(32)]) await add(name);
  await add('soup', key);
  // Its answer was lost.
  await add('soup', key);
  const names = (await list()).map(({ name }) => name);
  // A second "emoji" becomes "emoji2". A name of 32 letters loses its last one to make room for
  // the digit. The repeated "soup" has the same key, so it counts as a retry and adds nothing.
  expect(names).toEqual(['emoji', 'emoji2', 'a'.repeat(32), `${'a'.repeat(31)}2`, 'soup']);

  const soup = (await list()).at(-1);
  // Dan isn't in this server and can load the picture all the same, until the emoji is removed.
  const status = async () => (await fetch(backend.join('dan').address + soup?.url)).status;
  expect(await status()).toBe(200);
  await ann.rpc.emoji.remove({ serverId, id: soup?.id ?? '' });
  expect(await status()).toBe(404);
});

test('a bot does what it and who agrees may, and the log names both', async () => {
  const { backend, ann, ben, serverId, channelId, log } = await rowing();
  const [bot] = backend.tables.bots.values();
  const botId = bot?.id ?? '';
  // Moves a bot that the new backend already has into ann's server, without going through a
  // command.
  backend.tables.bots.patch(botId, { room: serverId, channel_id: channelId, by_id: ann.id });
  const role = (who: typeof ann, on: boolean) =>
    who.rpc.members.setRole({ serverId, memberId: botId, role: 'admin', on });

  const boats = { action: 'channels.create', name: 'boats' };
  const { desk, messageId, end } = await askBot(ben, channelId);
  // Refused at once, without asking for approval, because the bot has no role yet that allows it.
  expect((await desk.use('app_do', boats)).text).toMatch(/may not/);
  await expect(role(ben, true)).rejects.toMatchObject({ status: 403 });
  await role(ann, true);
  expect(await ann.rpc.members.botAccess({ serverId, botId })).toEqual({
    roles: ['admin'],
    askers: [
      { id: ben.id, name: 'ben' },
      { id: expect.any(String), name: 'cleo' },
    ],
  });

  const make = async (who: typeof ann) => {
    // Not awaited here, since the call settles only after someone decides. Awaiting it before the
    // approval would hang the test.
    const made = desk.use('app_do', boats);
    // Takes the newest approval, because the second run adds another part to the same reply.
    const asked = () => desk.reply.read().parts.findLast(({ type }) => type === 'approval');
    await expect.poll(asked).toMatchObject({ status: 'pending' });
    const part = asked();
    const key = part?.type === 'approval' ? part.key : '';
    await who.rpc.bots.decide({ messageId, key, approve: true });
    return made;
  };
  // The bot is an admin by now, but ben, who approves, may not make channels himself. Both must be
  // allowed, so the act fails; with ann's approval it succeeds.
  expect(await make(ben)).toMatchObject({ failed: true });
  expect((await make(ann)).text).toMatch(/^Made: \[#boats\]/);
  end();
  // Pip acted on ann's approval, so the entry names both. The attempt that ben approved left none.
  expect(await log()).toEqual(['Pip ann made_a_channel boats', 'ann role Pip admin']);
});
