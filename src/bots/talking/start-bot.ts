import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openPlace, wantPlace } from '#src/workspace/open-place.ts';

type Found = Awaited<ReturnType<typeof rpc.bots.mine>>[number];

/** Makes the bot that a "/bot" text asks for once, though the answer may get lost. */
const make = <Made>(
  channelId: string,
  text: string,
  call: () => Promise<Made>,
  found: (bot: Found) => Made,
) =>
  makeOnce(['bot', channelId, text], {
    make: call,
    list: rpc.bots.mine,
    find: (bot) => (text.trimEnd().endsWith(bot.job) ? found(bot) : undefined),
  });

/** In a channel, where it then lives. */
export const startBot = (channelId: string, text: string) =>
  make(
    channelId,
    text,
    () => rpc.bots.command({ channelId, text }).then(() => true),
    () => true,
  );

/** From a conversation: the bot gets one of its own, which opens. */
export async function meetBot(channelId: string, text: string) {
  const isWanted = wantPlace();
  const { dmId } = await make(
    channelId,
    text,
    () => rpc.bots.meet({ channelId, text }),
    ({ channel }) => ({ dmId: channel }),
  );
  expectChannel(dmId);
  if (isWanted()) openPlace({ room: `dm:${dmId}` }, { write: true });
}
