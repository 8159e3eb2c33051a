/*
 * Tells until when a bot has the person's screen, and lends or takes it back.
 */
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import type { ScreenLoans } from '#src/workspace/regions.ts';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';

export const loans: ScreenLoans = {
  useLentUntil(botId) {
    // While the answer is loading, or if this bot has no loan, the end is 0.
    const { data: until = 0 } = useQuery('bots.lentScreens', undefined, {
      pick: (lent) => lent.find(({ key }) => key === botId)?.until ?? 0,
    });
    // A loan that has run out gives undefined, just like none.
    return useDeadline(until) ? until : undefined;
  },
  lend: (key, on) => rpc.bots.lendScreen({ key, on }),
};
