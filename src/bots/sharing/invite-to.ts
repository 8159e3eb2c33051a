import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import type { InviteByMail } from '#storybook/src/components/app/share-bot/share-with-friends.tsx';

/** Mails the link to a bot. */
export const inviteTo =
  (code: string): InviteByMail =>
  (emails) =>
    saying(rpc.bots.invite({ code, emails }));
