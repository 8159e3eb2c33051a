/** What fills the main pane while the person looks at their call, or at somebody's screen. */
import { Phone } from 'lucide-react';
import { type ReactNode, useEffect, useMemo } from 'react';
import { OPENING_SHARE } from '#src/calls/controller/share-screen.ts';
import { useVoice, voice } from '#src/calls/controller/voice.ts';
import { isMuted } from '#src/calls/controller/voice-view.ts';
import { closeCallChat, openCallChat, useCallChat } from '#src/calls/views/call-chat.ts';
import { KitCall, KitStream } from '#src/calls/views/kit.tsx';
import { usePerson } from '#src/chat/lines/people.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { useCoversPlace } from '#src/workspace/frame/covered.ts';
import { HeaderSlotsContext, useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { usePlace } from '#src/workspace/place.ts';
import { CallControls } from '#storybook/src/components/app/call/call-controls.tsx';
import { CallHeader } from '#storybook/src/components/app/call/call-header.tsx';
import { CallSplit } from '#storybook/src/components/app/call/call-split.tsx';
import {
  CallStageNote,
  CallSurface,
  CallWaiting,
} from '#storybook/src/components/app/call/call-stage.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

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

function OverPlace({ children }: { children: ReactNode }) {
  useCoversPlace();
  // Whoever hides it by its own button goes on in the chat.
  useEffect(() => () => focusComposer(undefined, { ifLost: true }), []);
  return children;
}

export function CallScreen({ otherwise }: { otherwise: ReactNode }) {
  const shown = useVoice(
    ({ callOpen, connected, calling, awaited, openingShare }) =>
      callOpen && (connected || !!calling || !!awaited || openingShare),
  );
  const dmId = useVoice(({ target }) => (target?.dm ? target.channelId : undefined));
  const isThere = usePlace(({ cid }) => dmId !== undefined && cid === dmId);
  const wantsChat = useCallChat();
  if (!shown) return otherwise;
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

type OwnCallProps = { onChat: (() => void) | undefined; chatOpen: boolean };

function OwnCall(props: OwnCallProps) {
  const connected = useVoice((view) => view.connected);
  const { leading } = useHeaderSlots();
  return connected ? <KitCall leading={leading} {...props} /> : <ComingCall leading={leading} />;
}

const NOT_YET = "Ready when you're connected";

/** Before the others are there. What the person decides here holds in the call. */
function ComingCall({ leading }: { leading: ReactNode }) {
  const { target, calling, awaited, openingShare, deafened } = useVoice((view) => view);
  const muted = useVoice(isMuted);
  const person = usePerson();
  const who = calling ?? awaited;
  const later = { on: false, onToggle() {}, locked: NOT_YET };
  return (
    <>
      <CallHeader
        leading={leading}
        icon={<Phone />}
        title={target?.channelName ?? 'Call'}
        status={who && 'Connecting…'}
        closeLabel="Hide call"
        onClose={voice.stopWatching}
      />
      <CallSurface>
        {who ? (
          <CallWaiting
            member={person(who.id, who.name)}
            title={`${calling ? 'Calling' : 'Connecting to'} ${who.name}…`}
            ringing={!!calling}
          />
        ) : (
          <CallStageNote title={OPENING_SHARE} hint="You'll be back in the call in a moment." />
        )}
        <CallControls
          mic={{ on: !muted, onToggle: voice.toggleMute }}
          deafen={{ on: deafened, onToggle: voice.toggleDeafen }}
          camera={later}
          share={openingShare ? { ...later, locked: undefined, busy: OPENING_SHARE } : later}
          onLeave={voice.leave}
        />
      </CallSurface>
    </>
  );
}
