import type { ReactNode } from 'react';
import type { OwnRecord } from '#backend/records/person.ts';
import { useAuthor } from '#src/chat/lines/people.ts';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { MemberAvatar } from '#storybook/src/components/app/member-avatar.tsx';
import {
  PaneHeader,
  PaneHeaderTitle,
  PaneHeaderTopic,
} from '#storybook/src/components/app/pane-header.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

export type ChannelPaneProps = {
  me: OwnRecord;
  room: ChatRoom;
  channel: { _id: string; name: string; topic?: string };
  dm?: boolean | 'group';
  forum?:
    | {
        tags: readonly string[];
        activeId?: string | undefined;
        onOpen: (threadId: string) => void;
        onNewPost?: (() => void) | undefined;
      }
    | undefined;
  mentionables?: readonly MemberLook[];
  profile?: (line: ChatLine) => ReactNode;
  canPin?: boolean;
  moderate?: ((authorId: string) => boolean) | undefined;
  timeout?: number | null | undefined;
  onShowPins?: () => void;
  onThread?: (messageId: string) => void;
  onInvite?: (() => void) | undefined;
  onStartProject?: (() => void) | undefined;
  welcome?: boolean;
  welcomeDone?: readonly string[];
  onWelcomeStep?: (step: string) => void;
  serverName?: string | undefined;
  leading?: ReactNode;
  trailing?: ReactNode;
  titleControl?: ReactNode;
  heading?: ReactNode;
  onCatchupSource?: (message: unknown) => void;
};

export function ChannelPane({
  room,
  channel,
  leading,
  trailing,
  titleControl,
  heading,
}: ChannelPaneProps) {
  const authorOf = useAuthor();
  return (
    <>
      <PaneHeader>
        {leading}
        <span className="me-2.5 grid w-face place-items-center">{titleControl}</span>
        {heading ?? <PaneHeaderTitle>{channel.name}</PaneHeaderTitle>}
        <PaneHeaderTopic divider={false}>{channel.topic}</PaneHeaderTopic>
        {trailing}
      </PaneHeader>
      <div className="flex min-h-0 flex-1 flex-col justify-end overflow-hidden p-margin">
        {room.messages.map((message) => (
          <div key={message.id} className="flex gap-gap py-1.5 text-read">
            <MemberAvatar member={authorOf(message)} />
            <div>
              <b className="font-semibold">{authorOf(message).name}</b>
              <p>{message.text}</p>
            </div>
          </div>
        ))}
      </div>
    </>
  );
}
