/*
 * Lists the bots from the 'bots.mine' query in the settings and leads to the place of the one that
 * is chosen. While nothing is loaded the page stays blank, and a failed load shows a line to
 * retry.
 */
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { SettingsBots } from '#storybook/src/components/app/settings/settings-bots.tsx';

/** The person's own bots, each with the way to where it lives. */
export function OwnBotsPage() {
  const mine = useQuery('bots.mine');
  const retry = useRetry(mine);
  if (!mine.data) return retry.failed && <LoadFailedLine what="your bots" {...retry} />;
  // Of a model id the list shows the part after the last slash: 'openai/gpt-6-luna' becomes
  // 'gpt-6-luna'.
  const bots = mine.data;
  return (
    <SettingsBots
      anchor="bots"
      bots={bots.map(({ id, name, where, model, paused }) => ({
        id,
        member: { name, bot: true, seed: id },
        where,
        model: model?.split('/').at(-1),
        paused,
      }))}
      openLabel="Go to"
      onOpen={(id) => {
        // The list hands back an id alone, so the bot is looked up again for its room, channel and
        // thread. The thread is passed on just where there is one.
        const bot = bots.find((each) => each.id === id);
        if (!bot) return;
        const { room, channel, thread } = bot;
        openPlace({ room, channelId: channel, ...(thread && { thread }) });
      }}
    />
  );
}
