import type { RoomBot } from '#backend/records/bot.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';

/** Starts a new bot from what another one has, once. Fails with a sentence for the person. */
export const remixBot = ({ name, home, channel_id }: RoomBot, job: string) =>
  saying(
    makeOnce(['remix', name, channel_id, job], {
      make: async () => {
        const channelId = home ?? channel_id;
        await rpc.bots.command({ channelId, text: `/bot remix ${name} ${job}` });
        return true;
      },
      list: rpc.bots.mine,
      find: (bot) => (bot.job === job ? true : undefined),
    }),
    "Couldn't remix it.",
  );
