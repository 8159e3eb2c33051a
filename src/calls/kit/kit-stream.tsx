/** Somebody's screen. */
import { Monitor, MonitorOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { useMeeting, voice } from '#src/calls/controller/voice.ts';
import { useParticipantEvents } from '#src/calls/kit/participant-events.ts';
import { placesOf } from '#src/calls/kit/places.ts';
import type { SfuClient } from '#src/calls/media/types.ts';
import { OwnControls } from '#src/calls/views/own-controls.tsx';
import { CallHeader } from '#storybook/src/components/app/call/call-header.tsx';
import { CallSurface, CallVideo } from '#storybook/src/components/app/call/call-stage.tsx';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';

type KitStreamProps = {
  /** Who shares it. */
  userId: string;
  leading: ReactNode;
};

/**
 * Draws nothing without a joined call, since the stream comes from its client.
 */
export function KitStream(props: KitStreamProps) {
  const meeting = useMeeting();
  return meeting && <Stream meeting={meeting} {...props} />;
}

function Stream({ meeting, userId, leading }: KitStreamProps & { meeting: SfuClient }) {
  // Starting or ending a share changes the client from within, so these events have to draw the
  // picture or the empty panel anew.
  useParticipantEvents(meeting, 'screenShareUpdate', 'videoUpdate');
  // One person can be in the call from several places, and the own place is among them, so this
  // may also be the person's own stream.
  const theirs = placesOf(meeting).filter((place) => place.customParticipantId === userId);
  // The place that shares goes first: with a phone that doesn't and a laptop that does, the laptop
  // is shown. If none shares, the first still gives the name for "isn't streaming". If they have
  // left the call, `place` is undefined, and the title falls back to 'Stream' with "The stream
  // ended" below.
  const place = theirs.find(({ screenShareEnabled }) => screenShareEnabled) ?? theirs[0];
  // Being a constant, it also tells the compiler that `place` exists wherever it is true, which
  // the track and label below rely on.
  const isOn = !!place?.screenShareEnabled;
  return (
    <>
      <CallHeader
        leading={leading}
        icon={<Monitor />}
        title={place?.name ?? 'Stream'}
        status={isOn ? (place === meeting.self ? 'Your stream' : 'Streaming') : undefined}
        closeLabel="Close stream"
        onClose={voice.stopWatching}
      />
      <CallSurface>
        {isOn ? (
          <div className="min-h-0 flex-1 p-3">
            <CallVideo
              track={place.screenShareTracks.video}
              label={`${place.name}'s screen`}
              fit="contain"
            />
          </div>
        ) : (
          <EmptyPanel
            icon={<MonitorOff />}
            title={place ? `${place.name} isn't streaming` : 'The stream ended'}
            description="When they go live again, click LIVE next to their name."
            className="min-h-0 flex-1"
          />
        )}
        <OwnControls />
      </CallSurface>
    </>
  );
}
