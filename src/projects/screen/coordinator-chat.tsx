/*
 * Draws the project's own chat by giving the shared chat pane a project's title, buttons and
 * composer extras. The room comes from the open channel, and the project's place decides whether
 * the chat counts as read and whether the side panel is open. A landing meant for this chat is
 * carried out by JumpOnOpen and then reported as done.
 */
import { createElement, useMemo } from 'react';
import { useShownRoom } from '#src/channels/open-room.tsx';
import { useReadKey } from '#src/keys/read-key.ts';
import { ProjectChatPane } from '#src/projects/screen/project-chat-pane.tsx';
import { ProjectMark, ProjectTitle } from '#src/projects/screen/project-title.tsx';
import { useNarrow } from '#src/projects/screen/use-narrow.ts';
import { useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { JumpOnOpen } from '#src/workspace/jump-on-open.ts';
import { landed, useLanding } from '#src/workspace/landing.ts';
import type { OpenChannel } from '#src/workspace/place-store.ts';
import type { NameIn } from '#src/workspace/regions.ts';
import { ProjectPanelButton } from '#storybook/src/components/app/project/project-split.tsx';

/** Of the buttons that a channel has, those that mean something here. */
const BUTTONS: readonly NameIn<'channelHeader'>[] = ['schedule', 'inbox', 'members'];

/** The project's own chat: whoever writes there speaks with its coordinator. */
export function CoordinatorChat({ channel }: { channel: OpenChannel }) {
  const { _id: groupId, name } = channel;
  const attended = useWhere(groupId, ({ attention }) => !!attention);
  // While attention is set, somebody came for something else in the project, so showing the chat
  // doesn't count as reading it.
  const room = useShownRoom({ reads: !attended });
  const landing = useLanding();
  const { leading } = useHeaderSlots();
  const narrow = useNarrow();
  useReadKey(groupId, room?.jumpToPresent);
  // Keeps the same elements from one render to the next, so a change of place or landing doesn't
  // make new ones.
  const parts = useMemo(
    () => ({
      titleControl: <ProjectMark channel={channel} />,
      heading: <ProjectTitle channel={channel} />,
      trailing: <ChatButtons channel={channel} />,
      aboveComposer: <AboveComposer groupId={groupId} />,
    }),
    [channel, groupId],
  );
  // Stands after the hooks, which have to run in the same order on each render, with or without a
  // room.
  if (!room) return null;
  return (
    <>
      {landing?.channelId === groupId && (
        <JumpOnOpen
          key={landing.turn}
          room={room}
          channelId={groupId}
          to={landing.to}
          onDone={() => landed(landing)}
        />
      )}
      <ProjectChatPane
        {...parts}
        groupId={groupId}
        room={room}
        chat={{ channelId: groupId, name }}
        // There it stands above both panes.
        leading={narrow ? null : leading}
      />
    </>
  );
}

/**
 * BUTTONS only filters: the row keeps the order that entriesOf gives.
 */
function ChatButtons({ channel }: { channel: OpenChannel }) {
  return (
    <>
      <Entries of="projectHeader" groupId={channel._id} />
      {entriesOf('channelHeader')
        .filter((button) => BUTTONS.includes(button.name))
        .map((button) => createElement(button.entry, { key: button.name, channel }))}
      <PanelButton groupId={channel._id} />
    </>
  );
}

/**
 * The handler spreads where and changes open alone, so the chosen view and the rest of the place
 * stay.
 */
function PanelButton({ groupId }: { groupId: string }) {
  const open = useWhere(groupId, (where) => where.open);
  const waiting = useProject(groupId, (project) => project.waiting());
  // The hook runs on each render, as nothing above it returns early.
  if (useNarrow()) return null;
  return (
    <ProjectPanelButton
      open={open}
      waiting={waiting}
      onOpenChange={(next) => moveIn(groupId, (where) => ({ ...where, open: next }))}
    />
  );
}

/**
 * The row of pills is hidden when it is empty and first; empty after something else, it only loses
 * its lower margin.
 */
const AboveComposer = ({ groupId }: { groupId: string }) => (
  <>
    <Entries of="projectComposer" groupId={groupId} />
    <div className="my-2 flex min-w-0 flex-wrap items-center gap-1.5 empty:mb-0 first:empty:hidden">
      <Entries of="projectPills" groupId={groupId} />
    </div>
  </>
);
