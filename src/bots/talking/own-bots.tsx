import { messageBot } from '#src/bots/talking/message-bot.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { OwnBots as View } from '#storybook/src/components/app/conversations/own-bots.tsx';
import { useSidebar } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';

/** The bots that the person has made, below their conversations. */
export function OwnBots() {
  const { data: bots = [] } = useQuery('bots.mine');
  const { setOpenMobile } = useSidebar();
  // Two of one name in one place would look the same.
  const shown = bots.filter(
    ({ name, where }, index) =>
      bots.findIndex((other) => other.name === name && other.where === where) === index,
  );
  return (
    <View
      bots={shown.map(({ id, name, where }) => ({
        id,
        member: { name, bot: true, seed: id },
        where,
      }))}
      onBot={(id) => {
        setOpenMobile(false);
        void succeeds(messageBot(id));
      }}
    />
  );
}
