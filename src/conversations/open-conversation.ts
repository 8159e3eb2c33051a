import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openPlace, wantPlace } from '#src/workspace/open-place.ts';

/** Opens the conversation with a person, which begins where there is none yet. Tells whether it could. */
export async function openConversation(userId: string): Promise<boolean> {
  const isWanted = wantPlace();
  const id = await attempt(rpc.dms.open({ userId }), "Couldn't open the chat.");
  if (id === undefined) return false;
  expectChannel(id);
  if (isWanted()) openPlace({ room: `dm:${id}` }, { write: true });
  return true;
}
