import { once } from 'node:events';
import { type IncomingMessage, request } from 'node:http';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { BOT } from '#backend/local/community/people.ts';
import { dismissBot } from '#backend/local/servers/dismiss-bots.ts';
import { removeServer } from '#backend/local/servers/removal.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';

/** Asks as a browser does that found the host on this machine. */
async function ask(url: string, headers: Record<string, string> = {}) {
  const { host, port, pathname } = new URL(url);
  const options = { host: '127.0.0.1', port, path: pathname, headers: { host, ...headers } };
  const asked = request(options).end();
  const [answer] = (await once(asked, 'response')) as [IncomingMessage];
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) };
}

/** Ann runs the workshop, whose bot serves its list. */
async function ownWorkshop() {
  const backend = await insideBackend();
  const { tables, channel } = backend;
  const ann = backend.join('ann');
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  const server = tables.servers.get(bot?.room ?? '');
  if (!bot || !server) throw new Error('The workshop lacks somebody');
  const serverId = server._id;
  tables.servers.patch(serverId, {
    owner_id: ann.id,
    members: server.members.map((member) => ({
      ...member,
      seat: true,
      role: member.person_id === ann.id ? 'owner' : 'member',
    })),
  });
  return {
    ...backend,
    ann,
    bot,
    server,
    serverId,

    async publish(name = 'Our tools', who = ann) {
      const { desk, messageId, end } = await askBot(who, channel('workshop'));
      const using = desk.use('publish', { name });
      const approval = () => {
        const row = tables.messages.get(messageId);
        const parts = row?.kind === 'bot' ? row.data.parts : [];
        const part = parts.find((one) => one.type === 'approval');
        return part?.type === 'approval' ? part : undefined;
      };
      const isAsked = await Promise.race([
        using.then(() => false),
        expect
          .poll(approval)
          .toBeDefined()
          .then(() => true),
      ]);
      const { key = '', what } = approval() ?? {};
      if (isAsked) await who.rpc.bots.decide({ messageId, key, approve: true });
      const answer = await using;
      end();
      return { ...answer, what };
    },

    letBotPublish() {
      const { grants } = tables.servers.get(serverId) ?? server;
      const grant = { permission: 'can_publish_apps', subject: `user:${bot.id}` } as const;
      tables.servers.patch(serverId, { grants: [...grants, grant] });
    },
  };
}

test('an app is published once the bot may and somebody agrees, and outlives its bot', async () => {
  const { ann, bot, inside, tables, publish, letBotPublish, join } = await ownWorkshop();
  expect(await publish()).toMatchObject({ failed: true, what: undefined });
  letBotPublish();
  const { what, text: said } = await publish();
  const url = /http:\S+/.exec(said)?.[0] ?? '';
  expect(url).toMatch(/^http:\/\/our-tools\.apps\.localhost:/);
  expect(what).toContain(url);
  expect((await ask(url)).body).toContain('The list');
  expect(await ann.rpc.apps.mine()).toMatchObject({
    apps: [{ slug: 'our-tools', url, by: 'ann' }],
  });
  const ben = join('ben');
  expect(await ben.rpc.platform.openPreview({ projectId: bot.id })).toEqual({ url });
  const mayPublish = { serverId: bot.room, permission: 'can_publish_apps' } as const;
  await ann.rpc.members.grantPermission({ ...mayPublish, subject: `user:${ben.id}` });
  expect(await publish('Theirs', ben)).toMatchObject({
    failed: true,
    text: expect.stringMatching("ann's"),
  });
  expect((await ann.rpc.apps.mine()).apps).toMatchObject([{ slug: 'our-tools', by: 'ann' }]);
  const log = tables.audit.in(bot.room).find(({ kind }) => kind === 'publish');
  expect(log).toMatchObject({ kind: 'publish', byId: bot.id, targetName: 'our-tools' });

  inside.records.together(() => dismissBot(inside, bot, ann.id));
  expect((await ask(url)).body).toContain('The list');
  expect(tables.botFiles.filter(({ bot_id }) => bot_id === bot.id)).toEqual([]);
});

test('domains of this machine work at once, but never the names of others', async () => {
  const { ann, bot, publish, letBotPublish, join, address } = await ownWorkshop();
  letBotPublish();
  await publish();
  const projectId = bot.id;
  const add = (hostname: string) => ann.rpc.apps.addDomain({ projectId, hostname });
  for (const bad of [
    'plenora.localhost',
    'x.apps.localhost',
    'localhost',
    '127.0.0.1:1',
    'a b.c',
  ]) {
    await expect(add(bad), bad).rejects.toMatchObject({ status: 400 });
  }
  await add(' Tools.localhost ');
  await add('tools.example.com');
  const { domains } = await ann.rpc.apps.domains({ projectId });
  expect(domains).toMatchObject([
    { hostname: 'tools.localhost', status: 'active' },
    { status: 'pending', dns: { type: 'CNAME', target: 'our-tools.apps.localhost' } },
  ]);
  const { port } = new URL(address);
  expect((await ask(`http://tools.localhost:${port}/`)).status).toBe(200);
  expect((await ask(`http://tools.example.com:${port}/`)).status).toBe(403);
  await expect(join('ben').rpc.apps.domains({ projectId })).rejects.toMatchObject({ status: 404 });
});

test('company sign-in asks on the backend’s own page, and lets in only whom it names', async () => {
  const { ann, bot, publish, letBotPublish, tables, address } = await ownWorkshop();
  letBotPublish();
  await publish();
  const { hashPassword } = await import('#backend/local/account/passwords.ts');
  tables.accounts.patch(ann.id, { password: await hashPassword('sharp-adze') });
  await ann.rpc.apps.protect({ projectId: bot.id, on: true });
  const url = `http://our-tools.apps.localhost:${new URL(address).port}/`;
  const first = await ask(url);
  expect(first.headers.location).toBe(`${address}/app-sign-in/${new URL(url).host}`);

  const signIn = (email: string, password: string) =>
    fetch(first.headers.location ?? '', {
      method: 'POST',
      body: new URLSearchParams({ email, password }),
      redirect: 'manual',
    });
  expect(await (await signIn('ann@example.com', 'wrong')).text()).toContain('don’t match');
  const entry = (await signIn('ann@example.com', 'sharp-adze')).headers.get('location') ?? '';
  expect(entry.startsWith(url)).toBe(true);
  const entered = await ask(entry);
  const cookie = entered.headers['set-cookie']?.[0]?.split(';')[0] ?? '';
  expect(entered.headers['set-cookie']?.[0]).toContain('HttpOnly');
  expect((await ask(url, { cookie })).body).toContain('The list');
  expect((await ask(entry)).status).toBe(302);
  expect((await ask(entry)).headers['set-cookie']).toBeUndefined();
  tables.accounts.patch(ann.id, { email: 'ann@elsewhere.example' });
  expect((await ask(url, { cookie })).status).toBe(302);
});

test('visits cost whoever the app belongs to, and a business server keeps it', async () => {
  const { ann, bot, publish, letBotPublish, tables, clock, address, serverId, inside } =
    await ownWorkshop();
  letBotPublish();
  await publish();
  await ann.rpc.plan.status();
  const url = `http://our-tools.apps.localhost:${new URL(address).port}/`;
  for (const path of ['', '', 'list.txt']) await ask(url + path);
  clock.now += 60_000;
  const own = personWallet(ann.id);
  await expect.poll(() => tables.ledger.balance(own)).toBe(1_998_000);
  expect((await ann.rpc.plan.status()).hosted).toMatchObject({
    projects: [{ slug: 'our-tools', costMicros: 2_000 }],
  });

  const move = () => ann.rpc.apps.move({ projectId: bot.id, serverId });
  await expect(move()).rejects.toMatchObject({ status: 403 });
  tables.servers.patch(serverId, { kind: 'business' });
  await move();
  expect((await ann.rpc.apps.mine()).apps).toEqual([]);
  expect(await ann.rpc.apps.server({ serverId })).toMatchObject({ canChange: true, apps: [{}] });
  const before = tables.ledger.balance(serverWallet(serverId));
  await ask(url);
  clock.now += 60_000;
  await expect.poll(() => tables.ledger.balance(serverWallet(serverId))).toBe(before - 1_000);
  inside.records.together(() => removeServer(inside, serverId));
  expect(tables.publishedApps.size).toBe(0);
  expect((await ask(url)).status).toBe(404);
});
