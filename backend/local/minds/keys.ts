/** People's own keys for the models that bots think with. */
import { openClient, sayServiceFailure } from '#backend/local/minds/service.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';

/** The person's key, or nothing where there is none that can be read. */
export function keyOf({ tables, safe }: Backend, personId: string): string | undefined {
  const held = tables.modelKeys.get(personId);
  return held && safe.open(held.sealed);
}

export const keyProcedures: Router<'keys'> = {
  status(target, call) {
    requireOwn(target?.walletId);
    const held = call.tables.modelKeys.get(call.me._id);
    if (!held) return null;
    if (keyOf(call, call.me._id) === undefined) {
      throw new Refusal(409, 'UNREADABLE', "Your key can't be read any more. Add it again.");
    }
    return { hint: held.hint, at: held.at };
  },

  set: {
    async waits({ walletId, key }, call) {
      requireOwn(walletId);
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
      const { _id } = call.me;
      records.together(() => {
        // The account may be gone by now.
        if (!tables.accounts.has(_id)) throw notFound('account');
        tables.modelKeys.set(_id, { sealed: safe.seal(key), hint: key.slice(-4), at: now() });
        call.hub.fire(`keys:user:${_id}`);
      });
    },
  },

  clear(target, { me, tables, hub }) {
    requireOwn(target?.walletId);
    tables.modelKeys.delete(me._id);
    hub.fire(`keys:user:${me._id}`);
  },
};

/** Servers have no wallets here. */
function requireOwn(walletId: string | undefined) {
  if (walletId !== undefined) throw notFound('wallet');
}
