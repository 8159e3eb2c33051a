/** What fills the main pane while the person looks at their call, or at somebody's screen. */
import { MessageCircle, Phone, Volume2 } from 'lucide-react';
import { type ReactNode, useEffect, useMemo } from 'react';
import { OPENING_SHARE } from '#src/calls/controller/share-screen.ts';
import { useMeeting, useVoice, voice } from '#src/calls/controller/voice.ts';
import { useConnection } from '#src/calls/media/use-connection.ts';
import { closeCallChat, openCallChat, useCallChat } from '#src/calls/views/call-chat.ts';
import { KitCall, KitStream } from '#src/calls/views/kit.tsx';
import { OwnControls } from '#src/calls/views/own-controls.tsx';
import { usePerson } from '#src/chat/lines/people.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { useCoversPlace } from '#src/workspace/frame/covered.ts';
import { HeaderSlotsContext, useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { usePlace } from '#src/workspace/place.ts';
import { CallHeader } from '#storybook/src/components/app/call/call-header.tsx';
import { CallSplit } from '#storybook/src/components/app/call/call-split.tsx';
import {
  CallStageNote,
  CallSurface,
  CallWaiting,
} from '#storybook/src/components/app/call/call-stage.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/**
 * A stream takes the pane only while the call is connected and somebody is being watched. In every
 * other state the selector gives undefined, and `otherwise` is drawn as it came.
 */
export function StreamScreen({ otherwise }: { otherwise: ReactNode }) {
  const userId = useVoice(({ connected, watching }) => (connected ? watching : undefined));
  const { leading } = useHeaderSlots();
  if (userId === undefined) return otherwise;
  return (
    <OverPlace>
      <KitStream userId={userId} leading={leading} />
    </OverPlace>
  );
}

/**
 * Marks the place below as covered for as long as it is mounted. The effect has no dependencies,
 * so its clean-up, which brings the focus to the composer, runs when the cover goes and not at
 * each render.
 */
function OverPlace({ children }: { children: ReactNode }) {
  useCoversPlace();
  // Whoever hides it by its own button goes on in the chat.
  useEffect(() => () => void focusComposer(undefined, { ifLost: true }), []);
  return children;
}

/**
 * An open call is shown from the first sign of it: connected, calling, awaited, or while a share
 * is being opened. `callOpen` alone is not enough, so a call that has ended gives the pane back.
 */
export function CallScreen({ otherwise }: { otherwise: ReactNode }) {
  const shown = useVoice(
    ({ callOpen, connected, calling, awaited, openingShare }) =>
      callOpen && (connected || !!calling || !!awaited || openingShare),
  );
  const dmId = useVoice(({ target }) => (target?.dm ? target.channelId : undefined));
  // The check for undefined matters: in a voice channel `dmId` is undefined, and a place without a
  // `cid` would otherwise count as the conversation of the call.
  const isThere = usePlace(({ cid }) => dmId !== undefined && cid === dmId);
  const wantsChat = useCallChat();
  if (!shown) return otherwise;
  // Wanting the chat is not enough, the person must also be in that conversation. With the chat
  // wanted for one conversation and another one open, this is false: the call covers the whole
  // pane, and the button offers to open the chat again.
  const chatOpen = wantsChat && isThere;
  const call = (
    <OwnCall
      onChat={dmId === undefined ? undefined : chatOpen ? closeCallChat : openCallChat}
      chatOpen={chatOpen}
    />
  );
  if (!chatOpen) return <OverPlace>{call}</OverPlace>;
  return (
    <CallSplit call={call}>
      <BesideCall>{otherwise}</BesideCall>
    </CallSplit>
  );
}

/** The chat has the call's header beside its own, and needs no more than a way out. */
function BesideCall({ children }: { children: ReactNode }) {
  // Made once, so that the context value stays the same object and a render of the call does not
  // render whoever reads the slots.
  const slots = useMemo(
    () => ({
      leading: null,
      trailing: null,
      only: (
        <Button variant="ghost" size="sm" title="Close chat" onClick={closeCallChat}>
          Close chat
        </Button>
      ),
    }),
    [],
  );
  return <HeaderSlotsContext value={slots}>{children}</HeaderSlotsContext>;
}

type OwnCallProps = {
  /** Shows or hides the chat beside it, where the call has one. */
  onChat: (() => void) | undefined;
  chatOpen: boolean;
};

/** One screen from the first ring on: what is pressed as the others come counts. */
function OwnCall(props: OwnCallProps) {
  // Only the stage is swapped when the call connects. `OwnControls` keeps its position beside it,
  // so React keeps its elements, and a button pressed at that moment is still there.
  const connected = useVoice((view) => view.connected);
  return (
    <>
      <OwnHeader {...props} />
      <CallSurface>
        {connected ? <KitCall /> : <ComingCall />}
        <OwnControls />
      </CallSurface>
    </>
  );
}

function OwnHeader({ onChat, chatOpen }: OwnCallProps) {
  const { target, connected, calling, awaited, reconnecting } = useVoice((view) => view);
  const { leading } = useHeaderSlots();
  const isPoor = useConnection(useMeeting())?.quality === 'poor';
  const coming = (calling ?? awaited) && 'Connecting…';
  // Reconnecting goes before a poor connection when both hold. This text is used only while
  // connected; before that, `coming` takes its place.
  const held = reconnecting ? 'Reconnecting…' : isPoor ? 'Poor connection' : undefined;
  return (
    <CallHeader
      leading={leading}
      icon={target && !target.dm ? <Volume2 /> : <Phone />}
      title={target?.channelName ?? 'Call'}
      status={connected ? held : coming}
      actions={
        connected &&
        onChat && (
          <Button
            variant="ghost"
            size="icon"
            aria-label="Chat"
            title={chatOpen ? 'Close chat' : 'Open chat'}
            aria-pressed={chatOpen}
            onClick={() => onChat()}
          >
            <MessageCircle />
          </Button>
        )
      }
      closeLabel="Hide call"
      onClose={voice.stopWatching}
    />
  );
}

/** Before the others are there. */
function ComingCall() {
  const { calling, awaited } = useVoice((view) => view);
  const person = usePerson();
  // Somebody being called goes before somebody awaited. With neither, `CallScreen` can still show
  // this while a share is being opened, which is the case the note below is for.
  const who = calling ?? awaited;
  if (!who) {
    return <CallStageNote title={OPENING_SHARE} hint="You'll be back in the call in a moment." />;
  }
  return (
    <CallWaiting
      member={person(who.id, who.name)}
      title={`${calling ? 'Calling' : 'Connecting to'} ${who.name}…`}
      ringing={!!calling}
    />
  );
}
