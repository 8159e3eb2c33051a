/** Keys for the models that bots think with: people's own, and those of servers' wallets. */
import { requireWallet } from '#backend/local/billing/wallet-rights.ts';
import { openClient, sayServiceFailure } from '#backend/local/minds/service.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';

/** The key of a person or wallet, or nothing where there is none that can be read. */
export function keyOf({ tables, safe }: Backend, holder: string): string | undefined {
  const held = tables.modelKeys.get(holder);
  return held && safe.open(held.sealed);
}

export const keyProcedures: Router<'keys'> = {
  status(target, call) {
    const holder = requireHolder(call, target?.walletId);
    const held = call.tables.modelKeys.get(holder);
    if (!held) return null;
    if (keyOf(call, holder) === undefined) {
      throw new Refusal(409, 'UNREADABLE', "The key can't be read any more. Add it again.");
    }
    return { hint: held.hint, at: held.at };
  },

  set: {
    async waits({ walletId, key }, call) {
      requireHolder(call, walletId);
      // It goes out in a header, which takes no other letters.
      if (!/^[!-~]+$/.test(key)) throw new Refusal(400, 'BAD_KEY', "That isn't a key.");
      const client = await openClient(call.modelService, key);
      try {
        await client.models.list({ limit: 1 });
      } catch (failure) {
        const { status } = failure as { status?: number };
        const kept = status === 401 ? '' : " The key wasn't kept.";
        throw new Refusal(400, 'BAD_KEY', sayServiceFailure(failure) + kept);
      }
      const { tables, records, safe, now } = call;
      records.together(() => {
        // The account may be gone by now, or the wallet somebody else's.
        if (!tables.accounts.has(call.me._id)) throw notFound('account');
        const holder = requireHolder(call, walletId);
        const row = { sealed: safe.seal(key), hint: key.slice(-4), at: now() };
        tables.modelKeys.set(holder, walletId === undefined ? row : { ...row, by_id: call.me._id });
        tellKey(call, holder);
      });
    },
  },

  clear(target, call) {
    const holder = requireHolder(call, target?.walletId);
    call.tables.modelKeys.delete(holder);
    tellKey(call, holder);
  },
};

/** Under whose name the key is kept. Only servers' wallets have one, for who controls them. */
function requireHolder(call: Call, walletId: string | undefined): string {
  if (walletId === undefined) return call.me._id;
  const { id, kind } = requireWallet(call, walletId, 'controls');
  if (kind !== 'server') throw notFound('wallet');
  return id;
}

/** A wallet's is read by few, and seldom: who changes it asks again. */
const tellKey = ({ hub, me }: Call, holder: string) => {
  if (holder === me._id) hub.fire(`keys:user:${holder}`);
};
