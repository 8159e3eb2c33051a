import { useEffect, useMemo } from 'react';
import { systemClock } from '#realtime/clock.ts';
import { forgetScreen } from '#src/bot-screen/forget-screen.ts';
import { watchScreenChanges } from '#src/bot-screen/picked-changes.ts';
import { serveReplies } from '#src/bot-screen/serve-replies.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import { forgetGone } from '#weftkit/core/page/observe/registry.ts';

/**
 * Answers the calls that bots make for this window, for as long as somebody is signed in: also beside the
 * screens that take the workspace's place, or what is under way would be lost or done twice.
 */
export function ScreenCalls() {
  const { data: replies } = useQuery('bots.screenCalls');
  const { data: loans } = useQuery('bots.lentScreens');
  const { data: me } = useQuery('users.current', undefined, { pick: ({ id }) => id });
  const channelId = usePlace(({ channel }) => channel?._id);

  const server = useMemo(() => {
    // Told apart from their other windows, and from this one before they signed in or loaded it again.
    const window = crypto.randomUUID();
    return serveReplies({
      clock: systemClock,
      take: (call) => rpc.bots.takeScreenCall({ ...call, window }),
      answer: (call) => rpc.bots.screen(call),
      takeBack: (key) => void attempt(rpc.bots.lendScreen({ key, on: false })),
    });
  }, []);
  useEffect(() => {
    if (replies) server.update(replies);
  }, [server, replies]);
  useEffect(() => {
    if (me === undefined) return;
    forgetGone();
    // What one person began is nothing to the next.
    return () => {
      server.end();
      forgetScreen();
    };
  }, [server, me]);

  const isLent = useDeadline(Math.max(0, ...(loans ?? []).map(({ until }) => until)));
  useEffect(() => {
    if (!isLent || !channelId) return;
    return watchScreenChanges((changes) => {
      rpc.bots.screenChanged({ channelId, changes }).catch(() => {
        // The bot looks at the screen itself if it has to know.
      });
    });
  }, [isLent, channelId]);
  return null;
}
