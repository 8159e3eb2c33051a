/*
 * Finds the chat that the person has with a bot and shows it as a full conversation, with buttons
 * to stop the bot and to close. The backend is asked for the id of the chat first; until it
 * answers, a skeleton stands in, and a failure gives a reason and perhaps another try. Once the id
 * is there, the room is opened with it, and the links inside close the chat before they lead to
 * the workspace beneath.
 */
import { X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { LeadingAway } from '#src/bots/leading-away.tsx';
import { useStoppable } from '#src/bots/may-stop.ts';
import { ChannelPane } from '#src/chat/panes/channel-pane.tsx';
import { WithRoom } from '#src/chat/panes/with-room.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { mayPass, sayError, succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { usePlace } from '#src/workspace/place.ts';
import { StopButton } from '#storybook/src/components/app/bot-reply/bot-notices.tsx';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { PaneHeader } from '#storybook/src/components/app/frame/pane-header.tsx';
import { ChatMessageSkeleton } from '#storybook/src/components/app/message/message-layout.tsx';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

type BotChatProps = { botId: string; onClose: () => void };

/** The person's own chat with a bot, wherever it is shown. */
export function BotChat({ botId, onClose }: BotChatProps) {
  // Neither field is set while the first answer is awaited. Each answer replaces the whole object,
  // so a chat that comes after a failure also clears the failure.
  const [chat, setChat] = useState<{ dmId?: string; failure?: unknown }>({});
  // Only counts up to make the effect run again: going from 0 to 1 asks a second time.
  const [tries, setTries] = useState(0);
  const me = usePlace((place) => place.me);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try asks anew
  useEffect(() => {
    // Belongs to this one run of the effect. After another bot, another try or an unmount, a late
    // answer finds it false and is dropped, so it can't overwrite a newer one.
    let wanted = true;
    rpc.bots.chat({ key: botId }).then(
      ({ dmId }) => wanted && setChat({ dmId }),
      (failure) => wanted && setChat({ failure }),
    );
    return () => {
      wanted = false;
    };
  }, [botId, tries]);

  const close = (
    <Button variant="ghost" size="icon" label="Close" onClick={onClose}>
      <X />
    </Button>
  );
  const { dmId, failure } = chat;
  // The conversation needs to know who is looking as well, so the skeleton also shows while the
  // chat is known and the person isn't.
  if (!dmId || !me) {
    return (
      <>
        <PaneHeader className="justify-end">{close}</PaneHeader>
        <div className="flex min-h-0 flex-1 flex-col justify-end overflow-hidden">
          {failure ? (
            <EmptyPanel
              title="No chat here"
              description={sayError(failure)}
              action={
                mayPass(failure) && (
                  <Button variant="outline" size="sm" onClick={() => setTries(tries + 1)}>
                    Try again
                  </Button>
                )
              }
            />
          ) : (
            <ChatMessageSkeleton />
          )}
        </div>
      </>
    );
  }
  return (
    <WithRoom room={`dm:${dmId}`} channelId={dmId}>
      {(room) => (
        <LeadingAway onLeave={onClose}>
          <ChannelPane
            me={me}
            room={room}
            channel={{ _id: dmId, name: room.bots[0]?.name ?? 'Chat' }}
            dm
            canPin
            titleControl={<BotAvatar seed={botId} className="size-7" />}
            trailing={
              <>
                <span className="flex-1" />
                <StopWorking room={room} />
                {close}
              </>
            }
          />
        </LeadingAway>
      )}
    </WithRoom>
  );
}

/**
 * A component of its own because it calls a hook on the room, which exists only inside the render
 * function above. It shows nothing while there is no work to stop.
 */
function StopWorking({ room }: { room: ChatRoom }) {
  const workingId = useStoppable(room);
  return workingId && <StopButton onStop={() => succeeds(room.stop(workingId))} />;
}
