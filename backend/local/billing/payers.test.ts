/*
 * Puts questions to the workshop's bot and then reads from the ledger, or from the recorded model
 * uses, whose wallet or key paid. Most tests share `askingWorkshop`, whose `ask` sends a message,
 * waits for the reply to end and hands back the use booked for it. Between questions the tests
 * change limits, grants, accounts or the clock directly in the tables, so each expectation depends
 * on the questions before it. Ledger entries are found by the reply's id and the number of the
 * try, as in `<replyId>/1`.
 */
import { expect, test } from 'vitest';
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { costOf } from '#backend/local/billing/ledger.ts';
import { beginTurn } from '#backend/local/billing/turns.ts';
import { BOT } from '#backend/local/community/people.ts';
import { GOOD_KEY } from '#backend/local/testing/fake-model-service.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';

const DOLLAR = 1_000_000;

/** Ann asks the workshop's bot, whose server has a filled wallet. */
async function askingWorkshop(options: Parameters<typeof insideBackend>[0] = {}) {
  const backend = await insideBackend(options);
  const { tables, channel } = backend;
  const ann = backend.join('ann');
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  const server = tables.servers.get(bot?.room ?? '');
  if (!bot || !server) throw new Error('The workshop lacks somebody');

  return {
    ...backend,
    ann,
    bot,
    server,
    shared: serverWallet(server._id),

    /** Resolves once the bot has answered. */
    async ask(channelId = channel('workshop'), { rpc } = ann) {
      const text = `@${BOT.name} who has the adze?`;
      // The id that comes back is that of the request, not of the reply. The bot's row is found by
      // its `request_id`, and its own `_id` is the one the ledger uses.
      const id = await rpc.messages.send({ channelId, text });
      const find = () => tables.messages.find(({ request_id }) => request_id === id);
      const data = () => {
        const row = find();
        return row?.kind === 'bot' ? row.data : undefined;
      };
      // An undefined status doesn't match either, so this goes on polling while there is no reply
      // yet.
      await expect.poll(() => data()?.status).toMatch(/done|error/);
      const replyId = find()?._id ?? '';
      // A question that was turned down has no entry, so `use` is undefined then.
      return { replyId, data: data(), use: tables.ledger.get(`${replyId}/1`)?.use };
    },
  };
}

test('a server’s wallet pays, then who asked; a budget stops a project’s bots', async () => {
  const { tables, ann, ask, shared, server, channel } = await askingWorkshop();
  const before = tables.ledger.balance(shared);
  const first = await ask();
  const cost = first.use ? costOf(first.use) : 0;
  expect(first.use).toMatchObject({ wallet: shared, asker_id: ann.id, turns: 1 });
  // Some cents, or it would show nowhere.
  expect(cost).toBeGreaterThan(5_000);
  // That is 200_000 micros, so together with the line above a turn has to cost between half a cent
  // and twenty cents.
  expect(cost).toBeLessThan(DOLLAR / 5);
  expect(tables.ledger.balance(shared)).toBe(before - cost);

  // The limit equals what Ann has drawn, and `isAtLimit` compares with `>=`, so the shared wallet
  // is closed to her and her own pays.
  tables.wallets.set(shared, { limits: { [`user:${ann.id}`]: cost } });
  expect((await ask()).use).toMatchObject({ wallet: personWallet(ann.id) });
  // One micro more opens it again. The question before was paid from Ann's own wallet and doesn't
  // count here, so `cost` is still below `cost + 1`.
  tables.wallets.set(shared, { limits: { [`user:${ann.id}`]: cost + 1 } });
  expect((await ask()).use).toMatchObject({ wallet: shared });
  tables.servers.patch(server._id, {
    grants: server.grants.filter(({ permission }) => permission !== 'can_spend_server_credits'),
  });
  expect((await ask()).use).toMatchObject({ wallet: personWallet(ann.id) });
  tables.servers.patch(server._id, { grants: server.grants });

  const groupId = channel('workshop');
  tables.channels.patch(groupId, { bot_project: true });
  // A budget of one micro lets one turn through: nothing is used before it, since earlier uses
  // carry no project. What that turn costs then reaches the limit, and the next question is turned
  // down.
  tables.wallets.set(shared, { limits: { [`project:${groupId}`]: 1 } });
  expect((await ask()).use).toMatchObject({ wallet: shared, project_id: groupId });
  expect(await ask()).toMatchObject({
    use: undefined,
    data: { status: 'error', error: expect.stringContaining('budget') },
  });
  const usage = await ann.rpc.projects.usage({ groupId });
  // One turn, because the refused question booked nothing and the questions before `bot_project`
  // was set belong to no project.
  expect(usage).toMatchObject({ threads: [{ id: groupId, turns: 1 }], models: [{ turns: 1 }] });
  expect(usage.tokens).toBe(usage.threads[0]?.tokens);
});

test('each try of a reply costs once, and waiting for somebody costs nothing', async () => {
  const { tables, ann, ask, clock, channel } = await askingWorkshop();
  const { replyId } = await ask();
  const reply = tables.messages.get(replyId);
  if (reply?.kind !== 'bot') throw new Error('No reply');
  // Marks the finished reply as failed, so that there is something to retry.
  tables.messages.patch(replyId, { data: { ...reply.data, status: 'error' } });
  await ann.rpc.bots.retry({ messageId: replyId });
  await expect.poll(() => tables.ledger.has(`${replyId}/2`)).toBe(true);
  // Catches a retry that would be booked twice.
  expect(tables.ledger.has(`${replyId}/3`)).toBe(false);

  const id = await ann.rpc.messages.send({
    channelId: channel('workshop'),
    text: `@${BOT.name} empty the list`,
  });
  // Finds the reply's request for approval, which `decide` needs by message and key. Undefined
  // until the bot has got that far.
  const asked = () => {
    const row = tables.messages.find(({ request_id }) => request_id === id);
    const parts = row?.kind === 'bot' ? row.data.parts : [];
    const part = parts.find((one) => one.type === 'approval');
    return part?.type === 'approval' ? { messageId: row?._id ?? '', key: part.key } : undefined;
  };
  await expect.poll(asked).toBeDefined();
  clock.now += 10 * 3_600_000;
  const { messageId = '', key = '' } = asked() ?? {};
  await ann.rpc.bots.decide({ messageId, key, approve: false });
  await expect.poll(() => tables.ledger.has(`${messageId}/1`)).toBe(true);
  // At 100_000 micros an hour, the rate `plan.ts` reckons with, ten hours of waiting would come to
  // 1_000_000. The bound of 10_000 is worth six minutes.
  expect(tables.ledger.get(`${messageId}/1`)?.use?.sandbox).toBeLessThan(DOLLAR / 100);
});

test('what the end of the program cut off costs nothing of the time until the next start', async () => {
  const { inside, tables, ask, clock, shared } = await askingWorkshop();
  const { replyId } = await ask();
  const reply = tables.messages.get(replyId);
  if (reply?.kind !== 'bot') throw new Error('No reply');
  const { model = '' } = tables.ledger.get(`${replyId}/1`)?.use ?? {};
  // Opens a second turn for a reply that is already finished, with no bot at work on it, as after
  // a stop in the middle. Ten hours later `replied` closes it, and it is booked as try 2.
  beginTurn(inside, replyId, { model, thinks: false, asked: 0, payer: { wallet: shared } });
  clock.now += 10 * 3_600_000;
  inside.events.replied.emit(reply);
  expect(tables.ledger.get(`${replyId}/2`)?.use?.sandbox).toBeLessThan(DOLLAR / 100);
});

test('where bots are paused, who has no credits is told of plans', async () => {
  const { tables, ann, ask, shared } = await askingWorkshop({ pausesBots: true });
  // A limit of 0 is reached before anything is used, so the server's wallet never pays for Ann
  // here.
  tables.wallets.set(shared, { limits: { [`user:${ann.id}`]: 0 } });
  tables.accounts.patch(ann.id, { email_verified: false });
  expect((await ask()).data).toMatchObject({ status: 'error', cap: true });
  // Once the address is verified, `giveStarter` can fill her wallet before `findPayer` looks at
  // its balance, so the same question is answered.
  tables.accounts.patch(ann.id, { email_verified: true });
  expect((await ask()).data).toMatchObject({ status: 'done' });
});

test('a server’s key goes before people’s own, which a business server never uses', async () => {
  const { backend, tables, ann, ben, service, ask, channelId } = await thinkingWorkshop();
  const server = tables.servers.get(tables.channels.get(channelId)?.server_id ?? '');
  if (!server) throw new Error('No workshop');
  const walletId = serverWallet(server._id);
  const set = () => ann.rpc.keys.set({ walletId, provider: 'anthropic', key: GOOD_KEY });
  await expect(set()).rejects.toMatchObject({ status: 403 });
  tables.servers.patch(server._id, { owner_id: ann.id });
  await set();
  const uses = () => [...tables.modelUses.values()].map(({ payer_id }) => payer_id);
  // Each question is finished before the next one is asked, so the uses come in a fixed order.
  // Both name the server's wallet, whoever asked.
  for (const who of [ben, ann]) await (await ask([{ blocks: ['Yes.'] }], 'well?', who)).finished();
  expect(uses()).toEqual([walletId, walletId]);
  await ann.rpc.keys.clear({ walletId });

  const members = server.members.map((member) => ({ ...member, seat: true }));
  tables.servers.patch(server._id, { kind: 'business', members });
  const reply = await ask([], 'who has the adze?');
  await reply.finished();
  expect(reply.reply().routing?.model).toBe('plenora/script');
  // Still the two from before: with the server's key cleared, `keyHolder` gives none for a
  // business server, even if the asker has one.
  expect(uses()).toHaveLength(2);

  // Nobody else pays for a business server.
  for (const credit of tables.ledger.in(walletId).toReversed()) tables.ledger.delete(credit.id);
  // With the credits deleted, `findPayer` stops in its branch for business servers and never comes
  // to the asker's own wallet.
  const stopped = await ask([], 'who has the adze?');
  await stopped.finished();
  expect(stopped.reply()).toMatchObject({ error: expect.stringContaining('wallet is empty') });
  expect(service.asked).toHaveLength(2);
  // The refused question leaves no turn open either.
  expect(backend.tables.turns.size).toBe(0);
});
