import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openPlace } from '#src/workspace/open-place.ts';

/** Opens the person's own conversation with a bot, which begins where there is none yet. */
export async function messageBot(key: string) {
  const chat = await attempt(rpc.bots.chat({ key }), "Couldn't open the chat.");
  if (!chat) return;
  expectChannel(chat.dmId);
  openPlace({ room: `dm:${chat.dmId}` }, { write: true });
}
