/*
 * Measures whether reading a plan, reading a wallet and sending a message slow down as the ledger
 * grows. `openUsed` starts a backend with one person, a server and a channel, fills the ledger
 * with uses and returns the three calls. The benchmark runs each call against a short ledger and a
 * long one, then closes both backends.
 */
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { startBackend } from '#backend/local/start-backend.ts';
import { compare, type Figure } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';

const MANY = 50_000;
const ROUNDS = 100;

/** Somebody whose own bots and whose server's have answered so often this month. */
async function openUsed(count: number) {
  const backend = await startBackend({ test: true, mail: () => {} });
  const { tables } = backend;
  const ann = backend.newPerson('ann');
  const rpc = createRpc({ baseUrl: ann.address });
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  const channelId = await rpc.channels.create({ serverId, name: 'boats', type: 'text' });
  const walletId = serverWallet(serverId);
  await rpc.plan.status();
  const at = Date.now();
  for (let index = 0; index < count; index++) {
    const id = `use-${index}`;
    // Odd entries are charged to the server's wallet and even ones to the person's, so 50 entries
    // give 25 to each.
    const wallet = index % 2 ? walletId : personWallet(ann.id);
    // Bots repeat every 40 entries and models every 20, so a bot keeps one model: entry 45 is
    // bot-5 with model-5, like entry 5. Since 40 is even, a bot also keeps one wallet. The first
    // 50 entries already hold all 40 pairs, so the long ledger has more entries to add up but no
    // more groups.
    tables.ledger.set(id, {
      id,
      at,
      kind: 'use',
      by_id: ann.id,
      lines: [],
      use: {
        wallet,
        bot_id: `bot-${index % 40}`,
        asker_id: ann.id,
        model: `maker/model-${index % 20}`,
        turns: 1,
        tokens: 9,
        ai: index % 3,
        sandbox: 0,
        hosting: 0,
      },
    });
  }
  return {
    plan: () => rpc.plan.status(),
    wallet: () => rpc.wallet.status({ walletId }),
    send: () => rpc.messages.send({ channelId, text: 'Hi' }),
    close: backend.close,
  };
}

/** What the backend of this machine takes for money, as its ledger becomes long. */
export default async function benchBilling(): Promise<Figure[]> {
  const few = await openUsed(50);
  const many = await openUsed(MANY);
  // Awaited one by one, so that no comparison runs while another is being timed.
  const plan = await compare(ROUNDS, many.plan, few.plan);
  const wallet = await compare(ROUNDS, many.wallet, few.wallet);
  const sent = await compare(ROUNDS, many.send, few.send);
  await Promise.all([few.close(), many.close()]);
  return [
    { name: 'read a plan with 50,000 entries in the ledger, beside 50', unit: 'ms', ...plan },
    { name: 'read a wallet with 50,000 entries in the ledger, beside 50', unit: 'ms', ...wallet },
    { name: 'send a message with 50,000 entries in the ledger, beside 50', unit: 'ms', ...sent },
  ];
}
