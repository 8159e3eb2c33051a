import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openPlace } from '#src/workspace/open-place.ts';

/** Opens the conversation with a person, which begins where there is none yet. */
export async function openConversation(userId: string) {
  const id = await attempt(rpc.dms.open({ userId }), "Couldn't open the chat.");
  if (id === undefined) return;
  expectChannel(id);
  openPlace({ room: `dm:${id}` }, { write: true });
}
