/** Above the user bar: the call that is on, or why there is none. */
import { MonitorUp, SlidersHorizontal } from 'lucide-react';
import { AnimatePresence, motion, useIsPresent } from 'motion/react';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { OPENING_SHARE } from '#src/calls/controller/share-screen.ts';
import { useMeeting, useVoice, voice } from '#src/calls/controller/voice.ts';
import { voiceFix } from '#src/calls/controller/voice-problem.ts';
import type { VoiceTarget, VoiceView } from '#src/calls/controller/voice-view.ts';
import { useConnection } from '#src/calls/media/use-connection.ts';
import { KitCamera } from '#src/calls/views/kit.tsx';
import { openVoiceSettings } from '#src/calls/voice-settings-open.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { VOICE_ASKS } from '#storybook/src/components/app/call/voice-asks.ts';
import { VoiceCardButton } from '#storybook/src/components/app/call/voice-button.tsx';
import { VoiceCard, VoiceProblemCard } from '#storybook/src/components/app/call/voice-card.tsx';
import { useSidebar } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { exit, glide } from '#storybook/src/lib/motion.ts';

const placeOf = ({ channelName, serverName }: VoiceTarget) => `${channelName}, ${serverName}`;

/**
 * Chooses between the card of the current call and the card of the last failure, and animates the
 * change between them.
 */
export function VoicePanel() {
  const target = useVoice((view) => view.target);
  const failed = useVoice((view) => view.failed);
  // A current call wins over an earlier failure. The result is also the animation key: going from
  // call to problem swaps the cards, while moving from one call to another keeps the card and
  // changes its contents.
  const shown = target ? 'call' : failed && 'problem';
  return (
    <AnimatePresence initial={false} mode="popLayout">
      {shown && (
        <motion.div
          key={shown}
          initial={{ opacity: 0, y: 12 }}
          animate={{ opacity: 1, y: 0, transition: glide }}
          exit={{ opacity: 0, y: 12, transition: exit }}
          className="shrink-0"
        >
          <Fading>
            {target ? <OpenCall target={target} /> : failed && <Problem failed={failed} />}
          </Fading>
        </motion.div>
      )}
    </AnimatePresence>
  );
}

/** Nobody reads or presses what is on its way out. */
function Fading({ children }: { children: ReactNode }) {
  // `AnimatePresence` keeps a removed child mounted until its exit ends, and this hook is false
  // during that time. It must be read below `AnimatePresence`, hence a component of its own.
  const isHere = useIsPresent();
  return <div inert={!isHere}>{children}</div>;
}

/** Above the open screen, as long as the navigation is hidden, and the panel in it. */
export function ProblemBanner() {
  const failed = useVoice((view) => view.failed);
  const { isMobile, open, openMobile } = useSidebar();
  // The sidebar keeps separate states for mobile and desktop, so the one in use decides. A running
  // call isn't shown here, just a failure.
  const isHidden = isMobile ? !openMobile : !open;
  if (!isHidden || !failed) return null;
  // The card keeps a distance of its own, and banners have theirs.
  return (
    <div className="-m-1">
      <Problem failed={failed} />
    </div>
  );
}

type CallState = ComponentProps<typeof VoiceCard>['state'];

/**
 * Undefined without a call. `reconnecting` counts just while `connected` holds; before that, the
 * state is connecting whatever the flag says.
 */
const stateOf = ({ target, connected, reconnecting }: VoiceView): CallState | undefined => {
  if (!target) return;
  return connected ? (reconnecting ? 'reconnecting' : 'connected') : 'connecting';
};

/** A card that fades goes on saying what it said. */
function useCallState() {
  // A leaving card keeps its old `target` prop, but this hook still reads the live view, where the
  // target is already gone. If the call was connected, `now` becomes undefined and `last` still
  // says connected until the card has faded.
  const now = useVoice(stateOf);
  const [last, setLast] = useState(now);
  // Sets state during render, so the check against `last` is needed to end the loop after one
  // extra pass.
  if (now && now !== last) setLast(now);
  return now ?? last ?? 'connecting';
}

function OpenCall({ target }: { target: VoiceTarget }) {
  const state = useCallState();
  const stats = useConnection(useMeeting());
  // Reconnecting counts as connected here, so the camera and the way into the call stay during a
  // short interruption. A call without a server, such as a direct one, gets no note on free hours.
  const connected = state !== 'connecting';
  return (
    <VoiceCard
      state={state}
      stats={stats}
      place={placeOf(target)}
      note={target.serverId !== undefined && <FreeHours serverId={target.serverId} />}
      onLeave={voice.leave}
      onOpen={connected ? voice.openCall : undefined}
    >
      {connected && <KitCamera />}
      <ShareButton />
      <VoiceCardButton
        icon={SlidersHorizontal}
        label="Voice settings"
        onClick={openVoiceSettings}
      />
    </VoiceCard>
  );
}

/** Where voice costs something. */
function FreeHours({ serverId }: { serverId: string }) {
  // Empty until the usage arrives, which leaves `hours` undefined and the note away.
  const { usedHours, capHours, near } = useQuery('voice.usage', { serverId }).data ?? {};
  const hours =
    capHours === undefined
      ? undefined
      : `${usedHours} of ${capHours} free voice hours used this month`;
  // Without a cap there is nothing to tell unless the server is near its limit. With 4 hours used
  // of 10, the note gives those numbers; once `near` is set, the warning replaces them and the
  // numbers move to the tooltip.
  if (!near && hours === undefined) return null;
  return (
    <p title={hours} className="mt-1 text-pretty text-caption text-muted-foreground">
      {near ? 'This server is close to its free voice time for the month.' : hours}
    </p>
  );
}

function ShareButton() {
  // Sharing needs a connection, so until then the button is locked with a reason. While the share
  // is opening it shows as busy.
  const { sharing, openingShare, connected } = useVoice(({ sharing, openingShare, connected }) => ({
    sharing,
    openingShare,
    connected,
  }));
  return (
    <VoiceCardButton
      icon={MonitorUp}
      label={sharing ? 'Stop sharing' : 'Share your screen'}
      pressed={sharing}
      busy={openingShare ? OPENING_SHARE : undefined}
      locked={connected ? undefined : "You can share once you're connected"}
      data-agent-confirm={VOICE_ASKS.share[sharing ? 'off' : 'on']}
      onClick={voice.toggleShare}
    />
  );
}

/**
 * Used both as the label given to `voiceFix` and as a key below, so the two can't drift apart.
 */
const REJOIN = 'Rejoin';

/**
 * Confirmation texts by the label of the fix; a label that isn't listed gets none.
 */
const ASKS: Readonly<Record<string, string>> = {
  [REJOIN]: 'Joins the call, where others hear you',
  'Open settings': 'Opens the settings of this computer',
};

function Problem({ failed: { target, problem } }: { failed: NonNullable<VoiceView['failed']> }) {
  // Rejoining goes to the target that failed, not to what is open now. Some problems have no fix,
  // and the card then has no action and can just be dismissed.
  const fix = voiceFix(problem, () => voice.join(target), REJOIN);
  const confirm = fix && ASKS[fix.label];
  return (
    <VoiceProblemCard
      title={problem.title}
      description={problem.description}
      place={placeOf(target)}
      action={fix && { ...fix, confirm }}
      onDismiss={voice.dismissFailed}
    />
  );
}
