/** Rings while somebody calls the person, until they answer or decline, anywhere. */
import type { IncomingRing } from '#backend/records/voice.ts';
import { CALL_RING_MS } from '#common/limits.ts';
import { createReleases, type Release } from '#common/releases.ts';
import { every } from '#realtime/clock.ts';
import type { VoiceIo } from '#src/calls/controller/voice-io.ts';
import type { CallPerson } from '#src/calls/controller/voice-view.ts';
import { ringToast } from '#storybook/src/components/app/call/ring-toast.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * Milliseconds between two looks at the rings while something rings; a look that finds no change
 * sounds the cue again.
 */
const REPEAT_MS = 2_000;

type Options = Pick<VoiceIo, 'live' | 'rpc' | 'clock' | 'cue'> & {
  /** The conversation whose call the person is in. */
  current(): string | undefined;
  watchCurrent(listener: () => void): Release;
  lookOf(from: CallPerson, dmId: string): MemberLook;
  onAnswer(dmId: string, from: CallPerson): void;
};

const toastOf = (dmId: string) => `ring:${dmId}`;
/**
 * The time is part of the key, so a second call from the same conversation counts as a new ring,
 * while its toast keeps the id of that conversation.
 */
const keyOf = ({ dmId, at }: IncomingRing) => `${dmId}:${at}`;

export function notifyRings(options: Options): Release {
  const { live, rpc, clock, cue, current, watchCurrent, lookOf, onAnswer } = options;
  const query = live.query('voice.rings');
  const releases = createReleases();
  /** Since when this window knows of each ring: by the backend's clock, a wrong one would hide it. */
  let since: ReadonlyMap<string, number> = new Map();
  // What the last effective look left behind: the toast ids on screen, and the joined keys of the
  // rings it announced.
  let shown: readonly string[] = [];
  let heard = '';
  let stopRepeating: Release | undefined;

  // Runs on new data, on a change of the current call and on each repeat. It compares what rings
  // now with what was announced before, and touches sound and toasts just when that differs.
  function look() {
    const { data = [], error } = query.getSnapshot();
    if (error) console.warn("[voice] couldn't refresh incoming calls", error);
    const now = clock.now();
    // A known ring keeps its first time and a new one starts now. Rebuilding the map from the data
    // also forgets rings that are gone.
    since = new Map(data.map((ring) => [keyOf(ring), since.get(keyOf(ring)) ?? now]));
    const ringing = data.filter(
      (ring) => now - (since.get(keyOf(ring)) ?? now) < CALL_RING_MS && ring.dmId !== current(),
    );
    const key = ringing.map(keyOf).join();
    // Without this return, each refresh of the query would restart the cue and raise the toasts
    // again.
    if (key === heard) return;
    heard = key;

    stopRepeating?.();
    stopRepeating = undefined;
    if (ringing.length) {
      cue('ring');
      stopRepeating = every(clock, REPEAT_MS, repeat);
    }
    const ids = ringing.map(({ dmId }) => toastOf(dmId));
    // Rings that were answered, declined or ran out lose their toast here, since they no longer
    // appear among the ringing ones.
    for (const id of shown) if (!ids.includes(id)) toast.dismiss(id);
    shown = ids;
    for (const { dmId, from } of ringing) {
      ringToast({
        id: toastOf(dmId),
        from: lookOf(from, dmId),
        onAnswer: () => onAnswer(dmId, from),
        onDecline: () => void rpc.voice.decline({ dmId }).catch(() => {}),
      });
    }
  }

  // Looking first matters because a ring can run out by the clock alone, with no new data. If the
  // look changed what is heard, it has already sounded the cue or stopped the timer, so a second
  // cue here would be wrong.
  function repeat() {
    const before = heard;
    look();
    if (heard === before) cue('ring');
  }

  releases.add(query.subscribe(look));
  releases.add(watchCurrent(look));
  releases.add(() => {
    stopRepeating?.();
    for (const id of shown) toast.dismiss(id);
  });
  // The subscriptions report changes; this covers rings that are already in the snapshot.
  look();
  return releases.release;
}
