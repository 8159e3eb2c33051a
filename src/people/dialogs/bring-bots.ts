import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';

/** Has bots join a conversation, one after the other. It stays, also where one can't come. */
export async function bringBots(dmId: string, keys: readonly string[]) {
  for (const key of keys) {
    await succeeds(rpc.bots.addToDm({ dmId, key }), "Couldn't add the bot.");
  }
}
