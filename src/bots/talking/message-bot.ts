import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openDmToWrite } from '#src/workspace/open-place.ts';

/** Opens the person's own conversation with a bot, which begins where there is none yet. Fails with a sentence. */
export const messageBot = (key: string) =>
  saying(openDmToWrite(rpc.bots.chat({ key }).then(({ dmId }) => dmId)), "Couldn't open the chat.");
