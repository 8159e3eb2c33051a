/** A chat of a project: with its coordinator, in a thread, or with one of its bots. */
import { type ReactNode, useMemo } from 'react';
import { useStoppable } from '#src/bots/may-stop.ts';
import { panePropsOf, partsOf } from '#src/channels/pane-parts.ts';
import { ChannelPane } from '#src/chat/panes/channel-pane.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { succeeds } from '#src/lib/backend/failures.ts';
import { useChatTickets } from '#src/projects/screen/chat-tickets.ts';
import { useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { JumpOnOpen } from '#src/workspace/jump-on-open.ts';
import { usePlace } from '#src/workspace/place.ts';
import { StopButton } from '#storybook/src/components/app/bot-reply/bot-notices.tsx';

/**
 * The node slots that aren't named in the component, such as `leading` and `belowHeader`, pass
 * through to `ChannelPane` as they are.
 */
type ProjectChatPaneProps = {
  groupId: string;
  room: ChatRoom;
  chat: {
    channelId: string;
    name: string;
    topic?: string | undefined;
    /** Of a bot's own chat. */
    botName?: string;
    thread?: boolean;
  };
  titleControl?: ReactNode;
  heading?: ReactNode;
  leading?: ReactNode;
  belowHeader?: ReactNode;
  trailing?: ReactNode;
  aboveComposer?: ReactNode;
};

/**
 * `trailing` is taken out of the rest on purpose: it is joined with the stop button below and must
 * not reach the pane a second time by way of `parts`.
 */
export function ProjectChatPane(props: ProjectChatPaneProps) {
  const { groupId, room, chat, trailing, ...parts } = props;
  // These two flags decide the kind of chat. With neither `botName` nor `thread` it is the
  // coordinator's; with `botName` it is a direct chat; a bot that works in a thread has both, and
  // counts as direct chat and thread at once.
  const { channelId, name, topic = '', botName, thread = false } = chat;
  const place = usePlace(partsOf);
  const tickets = useChatTickets(groupId);
  const paused = useProject(groupId, ({ data }) => !!data?.paused);
  // A request to jump to a message. It is acted on only if it names this channel, is keyed by its
  // turn so that a new request mounts afresh, and is cleared when done so that it doesn't run
  // again.
  const focus = useWhere(groupId, (where) => where.focus);
  const workingId = useStoppable(room);
  // Kept stable between renders. The stop button is there only while `workingId` is set, and
  // stands before the caller's own controls.
  const controls = useMemo(
    () => (
      <>
        {workingId && <StopButton onStop={() => succeeds(room.stop(workingId))} />}
        {trailing}
      </>
    ),
    [workingId, trailing, room.stop],
  );
  // Stands after the hooks, which must run on each render; below it `place.me` is known to exist.
  if (!place.me) return null;
  return (
    <>
      {focus?.channelId === channelId && (
        <JumpOnOpen
          key={focus.turn}
          room={room}
          channelId={channelId}
          to={focus.to}
          onDone={() => moveIn(groupId, (where) => ({ ...where, focus: undefined }))}
        />
      )}
      <ChannelPane
        {...panePropsOf(place, room)}
        {...parts}
        me={place.me}
        room={room}
        channel={{ _id: channelId, name, topic }}
        coordinator={!botName && !thread}
        thread={thread}
        paused={paused}
        dm={!!botName}
        {...(botName && { addressedBot: botName })}
        tickets={tickets}
        trailing={controls}
      />
    </>
  );
}
