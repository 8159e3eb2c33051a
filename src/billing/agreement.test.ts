/*
 * Checks that the figures people see come out of the ledger exactly, and that they survive
 * restarts and failed writes. The tests work a real local backend: requests go through its client,
 * while uses of bots are booked straight into its records. The first test adds up the ledger
 * itself and compares that with plan, wallet and project usage, then opens a second backend on the
 * same folder and compares again. The second makes saving fail and checks that no balance moves
 * until it works again.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { bookUse } from '#backend/local/billing/book-use.ts';
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { costOf } from '#backend/local/billing/ledger.ts';
import { BOT } from '#backend/local/community/people.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { Payment } from '#backend/records/billing.ts';
import { createRpc } from '#realtime/rpc.ts';
import { toUsage } from '#storybook/src/lib/usage/plan-usage.ts';

/**
 * Amounts are in millionths of a dollar.
 */
const DOLLAR = 1_000_000;

/**
 * Presses the button of a payment page. The redirect that may follow is left alone, as the order
 * is what counts here.
 */
const pay = ({ url = '' }: Payment) => fetch(url, { method: 'POST', redirect: 'manual' });

test('balance, splits, wallet, budgets and usage agree with the ledger, also after a restart', async () => {
  // A folder of its own, because it has to outlive the first backend.
  const folder = await mkdtemp(join(tmpdir(), 'plenora-billing-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const backend = await insideBackend({ folder });
  const { tables, inside } = backend;
  const ann = backend.join('ann');
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  const botId = bot?.id ?? '';
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const groupId = await ann.rpc.channels.create({ serverId, name: 'café', type: 'text' });
  // Set in the table directly, which turns a plain text channel into a project that usage can be
  // booked on.
  tables.channels.patch(groupId, { bot_project: true });
  const walletId = serverWallet(serverId);

  await pay(await ann.rpc.plan.checkout({ plan: 'plus' }));
  await pay(await ann.rpc.plan.buyCredits({ amountMicros: 60 * DOLLAR }));
  // Comes after buying, since what is moved has to be there first.
  await ann.rpc.wallet.move({ walletId, amountMicros: 40 * DOLLAR, id: 'once' });
  const subject = `user:${ann.id}`;
  await ann.rpc.wallet.setLimit({ walletId, subject, monthlyLimitMicros: 9 * DOLLAR });

  // Odd amounts, which no price divides.
  const own = personWallet(ann.id);
  // Books one use the way the backend does, in a single transaction. Without a project the place
  // is "elsewhere", so it counts for the wallet but not for the project's usage.
  const use = (id: string, wallet: string, ai: number, sandbox: number, project_id?: string) =>
    inside.records.together(() =>
      bookUse(inside, id, {
        wallet,
        bot_id: botId,
        place_id: project_id ?? 'elsewhere',
        project_id,
        asker_id: ann.id,
        model: 'openai/gpt-6-luna',
        turns: 1,
        tokens: 123,
        ai,
        sandbox,
        hosting: 0,
      }),
    );
  // Of the 30 uses from ann's own wallet every third is for the project, which makes 10; of the 30
  // from the shared one every second, which makes 15. The 25 together are the turns and the factor
  // for the tokens expected below.
  for (let index = 0; index < 30; index++) {
    use(`own-${index}`, own, 12_347 + index * 7, 1_009 + index, index % 3 ? undefined : groupId);
    use(`shared-${index}`, walletId, 23_459 + index * 11, 2_003, index % 2 ? groupId : undefined);
  }

  // Takes anything with an `rpc`, so the same reading can be done through the client of the
  // restarted backend.
  const read = async ({ rpc }: Pick<typeof ann, 'rpc'>) => ({
    plan: await rpc.plan.status(),
    wallet: await rpc.wallet.status({ walletId }),
    usage: await rpc.projects.usage({ groupId }),
  });
  // Ordered now and left unpaid until after the restart.
  const { url: unpaid = '' } = await ann.rpc.plan.buyCredits({ amountMicros: 20 * DOLLAR });
  const before = await read(ann);
  // Entries without a use, such as payments, drop out here.
  const uses = [...tables.ledger.values()].flatMap((entry) => entry.use ?? []);
  const sum = (wallet: string, project?: string) =>
    uses
      .filter((one) => one.wallet === wallet && (!project || one.project_id === project))
      .reduce((total, one) => total + costOf(one), 0);

  const { balance, splits } = toUsage(before.plan);
  // Of the 60 dollars bought, 40 went to the server's wallet. The other 22 of the 42 were there
  // without being bought as credits.
  expect(balance).toMatchObject({
    usedMicros: sum(own),
    leftMicros: 42 * DOLLAR - sum(own),
    includedMicros: 42 * DOLLAR,
  });
  expect(splits.map(({ id }) => id)).toEqual(['meters', 'projects', 'bots', 'models']);
  // Each split divides the same spending in another way, so each has to add up to the whole.
  // Shares may be fractions of a millionth, hence the rounding of the sum and not of the rows.
  for (const { id, rows } of splits) {
    const shown = rows.reduce((total, { micros = 0 }) => total + micros, 0);
    expect(Math.round(shown), id).toBe(sum(own));
  }
  // Ann asked for everything, so her use equals the wallet's whole use, while the budget has just
  // the part booked on the project.
  expect(before.wallet).toMatchObject({
    balanceMicros: 40 * DOLLAR - sum(walletId),
    usedMicros: sum(walletId),
    use: [{ id: ann.id, usedMicros: sum(walletId) }],
    budgets: [{ id: groupId, usedMicros: sum(walletId, groupId) }],
    limits: [{ subject, monthlyLimitMicros: 9 * DOLLAR }],
  });
  expect(before.usage).toMatchObject({ tokens: 25 * 123, threads: [{ turns: 25 }] });

  await backend.close();
  const again = await newBackend({ folder });
  // The old token is used again: sessions have to survive the restart as well.
  const rpc = createRpc({ baseUrl: again.address, token: ann.token });
  expect(await read({ rpc })).toEqual(before);
  // What was ordered before can still be paid for, once.
  const url = again.address + new URL(unpaid).pathname;
  // Paid twice on purpose; the balance below may grow by 20 dollars, not 40.
  for (const _ of [1, 2]) await pay({ url });
  const left = toUsage(await rpc.plan.status()).balance?.leftMicros;
  expect(left).toBe((balance?.leftMicros ?? 0) + 20 * DOLLAR);
});

test('what couldn’t be saved has moved nothing, and the next try moves it once', async () => {
  // Renamed because `join` is already the one for paths.
  const { tables, join: enter, fillDisk } = await insideBackend();
  const ann = enter('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const walletId = serverWallet(serverId);
  await pay(await ann.rpc.plan.checkout({ plan: 'plus' }));
  await pay(await ann.rpc.plan.buyCredits({ amountMicros: 60 * DOLLAR }));
  const balances = () => [personWallet(ann.id), walletId].map((id) => tables.ledger.balance(id));
  const before = balances();
  // The same id in every call, which is how the backend can tell a repeated move from a new one.
  const move = () => ann.rpc.wallet.move({ walletId, amountMicros: 20 * DOLLAR, id: 'once' });
  fillDisk(true);
  await expect(move()).rejects.toMatchObject({ code: 'NOT_SAVED' });
  await expect(ann.rpc.plan.buyCredits({ amountMicros: 20 * DOLLAR })).rejects.toThrow('disk');
  // Neither the failed move nor the failed order may have left anything in memory that the disk
  // doesn't have.
  expect(balances()).toEqual(before);
  fillDisk(false);
  // Three at once, with the id that failed before. The failure must not have used the id up, and
  // of the three just one may count: 20 dollars move, not 60.
  await Promise.all([move(), move(), move()]);
  const [own = 0, shared = 0] = before;
  expect(balances()).toEqual([own - 20 * DOLLAR, shared + 20 * DOLLAR]);
});
