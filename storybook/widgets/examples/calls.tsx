/*
 * Renders voice and call components with no real call, microphone or camera behind them. Camera
 * draws a still picture on a canvas and passes its track to a video tile, and ref callbacks write
 * the level styles straight to the elements. Fields holds the voice preferences in React state, so
 * the settings respond to input, either in place or in a dialog. The other controls get fixed
 * props and handlers that do nothing.
 */
import { MonitorUp, SlidersHorizontal, Video, Volume2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { CallButton } from '#storybook/src/components/app/call/call-button.tsx';
import { CallControls } from '#storybook/src/components/app/call/call-controls.tsx';
import { CallHeader } from '#storybook/src/components/app/call/call-header.tsx';
import { CallShares } from '#storybook/src/components/app/call/call-shares.tsx';
import { CallSplit } from '#storybook/src/components/app/call/call-split.tsx';
import {
  CallStage,
  CallStageNote,
  CallSurface,
  CallTile,
  CallVideo,
  CallWaiting,
} from '#storybook/src/components/app/call/call-stage.tsx';
import { DevicePicker, DevicePickers } from '#storybook/src/components/app/call/device-picker.tsx';
import { ringToast } from '#storybook/src/components/app/call/ring-toast.tsx';
import {
  VoiceBarButton,
  VoiceCardButton,
} from '#storybook/src/components/app/call/voice-button.tsx';
import { VoiceCard, VoiceProblemCard } from '#storybook/src/components/app/call/voice-card.tsx';
import { VoiceRosterRow } from '#storybook/src/components/app/call/voice-roster-row.tsx';
import {
  LevelBar,
  MicMeter,
  type VoicePrefs,
  VoiceSettingsDialog,
  VoiceSettingsFields,
} from '#storybook/src/components/app/call/voice-settings.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { ContextMenuItem } from '#storybook/src/components/ui/context-menu.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import { daphne, maud, priya, tomasz, yusuf } from '#storybook/widgets/people.ts';

/**
 * Leaving, muting or sharing through this changes nothing, so those components stay in the state
 * their props give them.
 */
const nothing = () => {};

/** Somebody who speaks at half their strength. */
const speaking = (ring: HTMLElement | null) => ring?.style.setProperty('--level', '0.8');

/**
 * Passed to several controls and never modified. The waiting example spreads the off version into
 * new objects to add a locked or busy text, which leaves the shared one as it is.
 */
const on = { on: true, onToggle: nothing };
/**
 * The handler doesn't flip the flag, so a control given this stays off after a click.
 */
const off = { on: false, onToggle: nothing };

/** A picture that stands in for a camera. */
function Camera({ label }: { label: string }) {
  // Undefined on the first render, since the effect that makes the track runs only after it.
  // CallVideo has to accept a missing track until then.
  const [track, setTrack] = useState<MediaStreamTrack>();
  // The empty dependency list ties one canvas and one track to each mount, so two tiles with a
  // Camera don't share a track.
  useEffect(() => {
    const canvas = document.createElement('canvas');
    // 288 by 162 is 16:9 (18 × 16 and 18 × 9). The fillRect below repeats these numbers, so change
    // them together.
    canvas.width = 288;
    canvas.height = 162;
    const pen = canvas.getContext('2d');
    // Without a 2D context there is no track and nothing to clean up; the video keeps its
    // undefined track.
    if (!pen) return;
    pen.fillStyle = 'tan';
    pen.fillRect(0, 0, 288, 162);
    pen.fillStyle = 'seagreen';
    // The angle runs from 0 to 7 radians, more than a full turn of about 6.28, so the circle
    // closes. Its centre, x = 144, is half the width. Its lowest point would be 120 + 60 = 180,
    // past the height of 162, so the bottom edge cuts it off.
    pen.arc(144, 120, 60, 0, 7);
    pen.fill();
    // A rate of 0 turns off regular capture, which suits a picture that is drawn once. Drawing
    // comes first, so the canvas already has its content when the stream is made. The
    // destructuring takes the first video track, which the types allow to be undefined.
    const [drawn] = canvas.captureStream(0).getVideoTracks();
    setTrack(drawn);
    // Stops the track on unmount, so the canvas capture doesn't outlive the tile.
    return () => drawn?.stop();
  }, []);
  return <CallVideo track={track} label={label} fit="cover" />;
}

/**
 * React calls a ref with null when the element goes away, hence the optional call. As a module
 * constant it keeps its identity, so a new render doesn't detach and attach it again. It serves
 * both the level bar and the meter.
 */
const loud = (bar: HTMLElement | null) => bar?.style.setProperty('width', '58%');
/**
 * The mark sits at 52%, so the bar at 58% reaches past it. Both are fixed numbers, not computed
 * from prefs.sensitivity.
 */
const threshold = (mark: HTMLElement | null) => mark?.style.setProperty('left', '52%');

/**
 * Starting values for each Fields. They are spread into a new object there, so edits in one
 * example don't leak into another.
 */
const PREFS: VoicePrefs = {
  inputMode: 'voice',
  pushToTalkDelay: 200,
  autoSensitivity: false,
  sensitivity: -48,
  noiseSuppression: true,
  enhancedNoise: true,
  echoCancellation: true,
  autoGainControl: false,
  soundEffects: true,
};

/**
 * Without start, the spread of undefined adds nothing and PREFS stands as it is. The presence of
 * start, not the input mode, also picks the keybind text, so a start that changes some other
 * preference switches that too.
 */
function Fields({ start, dialog }: { start?: Partial<VoicePrefs>; dialog?: boolean }) {
  // start counts only on the first render; passing a different one later doesn't reset the
  // preferences.
  const [prefs, setPrefs] = useState({ ...PREFS, ...start });
  const [open, setOpen] = useState(false);
  const fields = {
    prefs,
    // A patch holds just the changed keys. For example, { sensitivity: -30 } replaces that one and
    // keeps the other eight.
    onChange: (patch: Partial<VoicePrefs>) => setPrefs({ ...prefs, ...patch }),
    keybind: start ? '' : 'Ctrl+Shift+M',
    onSetKeybind: nothing,
    devices: (
      <div className="grid gap-3.5">
        <DevicePickers>
          <DevicePicker
            label="Microphone"
            devices={[{ deviceId: 'm1', label: 'Desk microphone' }]}
            value="m1"
            onChange={nothing}
          />
          <DevicePicker label="Speakers" devices={[]} value="" onChange={nothing} />
        </DevicePickers>
        <LevelBar barRef={loud} />
      </div>
    ),
    meter: <MicMeter barRef={loud} markRef={threshold} />,
  };
  // This branch comes after both useState calls, because hooks must run in the same order on each
  // render.
  if (!dialog) return <VoiceSettingsFields {...fields} />;
  // The preferences live in Fields and not in the dialog, so they are still there when it is
  // closed and opened again.
  return (
    <>
      <Button variant="outline" aria-haspopup="dialog" onClick={() => setOpen(true)}>
        Voice settings
      </Button>
      <VoiceSettingsDialog {...fields} open={open} onOpenChange={setOpen} />
    </>
  );
}

/**
 * One element kept as a constant, used as the children of the first voice card. The settings
 * button has no pressed prop, as it isn't a toggle like the other two.
 */
const buttons = (
  <>
    <VoiceCardButton icon={Video} label="Turn off camera" pressed onClick={nothing} />
    <VoiceCardButton icon={MonitorUp} label="Share your screen" pressed={false} onClick={nothing} />
    <VoiceCardButton icon={SlidersHorizontal} label="Voice settings" onClick={nothing} />
  </>
);

/**
 * Stats are given only to connected voice cards; the others pass undefined. The connecting card
 * also has no onOpen. The ring toast appears on a click and not on render, and void drops its
 * result. In the call, the tiles mix muted, speaking and camera members. The last three entries
 * reuse Fields: as it is, with push to talk as the start, and behind a button.
 */
export const examples: Examples = {
  'Voice cards': () => (
    <div className="grid w-60.5 gap-1 rounded-lg bg-sidebar py-1">
      <VoiceCard
        state="connected"
        stats={{ quality: 'good', ping: 42 }}
        place="Workbench, Harbour Lane Workshop"
        onLeave={nothing}
        onOpen={nothing}
      >
        {buttons}
      </VoiceCard>
      <VoiceCard
        state="connected"
        stats={{ quality: 'poor', ping: 420, loss: 12.5, jitter: 30 }}
        place="Kitchen table, Harbour Lane Workshop"
        note={<p className="text-caption">3 of 10 free voice hours used this month</p>}
        onLeave={nothing}
        onOpen={nothing}
      />
      <VoiceCard
        state="reconnecting"
        stats={undefined}
        place="@Thursday rowers, Direct messages"
        onLeave={nothing}
        onOpen={nothing}
      />
      <VoiceCard state="connecting" stats={undefined} place="@Maud" onLeave={nothing} />
      <VoiceProblemCard
        title="Your microphone is busy"
        description="Another app may be using it. Close that app and try again."
        place="Workbench, Harbour Lane Workshop"
        action={{ label: 'Rejoin', onClick: nothing }}
        onDismiss={nothing}
      />
    </div>
  ),

  'Voice buttons': () => (
    <div className="flex flex-wrap gap-2">
      <VoiceBarButton icon={Volume2} label="Mute" off={false} pressed={false} onClick={nothing} />
      <VoiceBarButton icon={Volume2} label="Unmute" off pressed onClick={nothing} />
      <VoiceCardButton icon={MonitorUp} label="Share" locked="Once connected" onClick={nothing} />
      <VoiceCardButton icon={MonitorUp} label="Share" busy="Getting ready" onClick={nothing} />
      <CallButton state="idle" name="Maud" onClick={nothing} />
      <CallButton state="going" name="Maud" onClick={nothing} />
      <Button
        variant="outline"
        onClick={() =>
          void ringToast({ id: 'ring', from: maud, onAnswer: nothing, onDecline: nothing })
        }
      >
        Ring
      </Button>
    </div>
  ),

  'Voice roster': () => (
    <ul className="w-60.5 rounded-lg bg-sidebar">
      <VoiceRosterRow
        member={tomasz}
        serverMuted={false}
        serverDeafened={false}
        onWatch={nothing}
        ringRef={speaking}
        camera
        menu={<ContextMenuItem>Mute for me</ContextMenuItem>}
      />
      <VoiceRosterRow member={daphne} serverMuted serverDeafened={false} />
      <VoiceRosterRow member={yusuf} serverMuted serverDeafened camera />
      <VoiceRosterRow member={maud} serverMuted={false} serverDeafened={false} muted />
      <VoiceRosterRow member={priya} serverMuted={false} serverDeafened={false} deafened muted />
    </ul>
  ),

  'A call': () => (
    <div data-wide="" className="flex h-150 flex-col overflow-hidden rounded-xl shadow-sheet">
      <CallHeader
        icon={<Volume2 />}
        title="Workbench"
        status="Poor connection"
        closeLabel="Hide call"
        onClose={nothing}
      />
      <CallSurface>
        <CallShares
          shares={[
            { id: 'p1', name: tomasz.name, own: false },
            { id: 'p2', name: maud.name, own: true },
          ]}
          onWatch={nothing}
        />
        <CallStage>
          <CallTile member={maud} muted={false} video={<Camera label="Maud's camera" />} />
          <CallTile member={tomasz} muted={false} ringRef={speaking} />
          <CallTile member={yusuf} muted video={<Camera label="Yusuf's camera" />} />
          <CallTile member={daphne} muted />
          <CallTile member={priya} muted={false} />
        </CallStage>
        <CallControls mic={on} deafen={off} camera={on} share={off} onLeave={nothing} />
      </CallSurface>
    </div>
  ),

  'Waiting in a call': () => (
    <div className="flex h-90 flex-col">
      <CallSurface>
        <CallWaiting member={maud} title="Calling Maud Okafor…" ringing />
        <CallControls
          mic={off}
          deafen={on}
          camera={{ ...off, locked: "Ready when you're connected" }}
          share={{ ...off, busy: 'Getting ready to share…' }}
          onLeave={nothing}
        />
      </CallSurface>
    </div>
  ),

  'A call beside its chat': () => (
    <div data-wide="" className="flex h-60 flex-col">
      <CallSplit
        call={
          <CallSurface>
            <CallStageNote title="Getting ready to share…" hint="You'll be back in a moment." />
          </CallSurface>
        }
      >
        <p className="p-3">On the bench by the door.</p>
      </CallSplit>
    </div>
  ),

  'Voice settings': () => <Fields />,
  'Push to talk': () => <Fields start={{ inputMode: 'push-to-talk' }} />,
  'Voice settings in a dialog': () => <Fields dialog />,
};
