/**
 * What is sent beside the microphone. Switched off, it only rests: the others keep their line to it,
 * and see it again at once.
 */
import type { SfuTracks } from '#backend/records/voice.ts';
import type { Push, TrackClient } from '#src/calls/media/track-client.ts';
import type { VideoKind } from '#src/calls/media/video-pulls.ts';

type Slot = { push: Push; on: boolean; track: MediaStreamTrack; name?: string };

type SlotOptions = {
  push: TrackClient['push'];
  /** After an outage everything is sent under other names. */
  onRenamed(): void;
};

export type Slots = ReturnType<typeof createSlots>;

export function createSlots({ push, onRenamed }: SlotOptions) {
  const slots = new Map<VideoKind, Slot>();

  function open(kind: VideoKind, track: MediaStreamTrack, limits: RTCRtpEncodingParameters) {
    return new Promise<void>((sent) => {
      const slot: Slot = {
        on: true,
        track,
        push: push(track, [{ ...limits, active: true }], ({ name }) => {
          const isRenamed = slot.name !== undefined;
          slot.name = name;
          if (isRenamed) onRenamed();
          sent();
        }),
      };
      slots.set(kind, slot);
    });
  }

  return {
    /** Resolves once the others can fetch it. */
    async send(kind: VideoKind, track: MediaStreamTrack, limits: RTCRtpEncodingParameters = {}) {
      const held = slots.get(kind);
      if (!held) return open(kind, track, limits);
      Object.assign(held, { track, on: true });
      await held.push.replace(track);
      await held.push.setActive(true);
    },

    rest(kind: VideoKind) {
      const slot = slots.get(kind);
      if (!slot?.on) return;
      slot.on = false;
      slot.track.stop();
      void slot.push.setActive(false);
    },

    /** Under which names what is on can be fetched. */
    names: (): SfuTracks =>
      Object.fromEntries(
        [...slots].flatMap(([kind, { on, name }]) => (on && name ? [[kind, name]] : [])),
      ),

    stop() {
      for (const { track } of slots.values()) track.stop();
    },
  };
}
