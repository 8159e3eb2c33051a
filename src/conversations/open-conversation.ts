import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openDmToWrite } from '#src/workspace/open-place.ts';

/** Opens the conversation with a person, which begins where there is none yet. Tells whether it could. */
export const openConversation = (userId: string): Promise<boolean> =>
  succeeds(openDmToWrite(rpc.dms.open({ userId })), "Couldn't open the chat.");
