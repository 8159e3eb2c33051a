import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openPlace, wantPlace } from '#src/workspace/open-place.ts';

/** Opens the person's own conversation with a bot, which begins where there is none yet. Fails with a sentence. */
export async function messageBot(key: string) {
  const isWanted = wantPlace();
  const { dmId } = await saying(rpc.bots.chat({ key }), "Couldn't open the chat.");
  expectChannel(dmId);
  if (isWanted()) openPlace({ room: `dm:${dmId}` }, { write: true });
}
