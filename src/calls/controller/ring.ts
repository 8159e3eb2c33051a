/** Rings the people of a conversation until somebody comes, declines, or the caller hangs up. */
import { CALL_RING_MS } from '#common/limits.ts';
import { createReleases, type Release } from '#common/releases.ts';
import type { VoiceIo } from '#src/calls/controller/voice-io.ts';
import type { CallPerson, VoiceTarget } from '#src/calls/controller/voice-view.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type Options = {
  target: VoiceTarget;
  who: CallPerson;
  isCurrent(): boolean;
  /** Whether the call ends when they decline. */
  wait: boolean;
  leave(): void;
};

export function ring(
  { target, who, isCurrent, wait, leave }: Options,
  { live, rpc, me, clock }: Pick<VoiceIo, 'live' | 'rpc' | 'me' | 'clock'>,
): Release {
  const dmId = target.channelId;
  const query = live.query('voice.dm', { dmId });
  const releases = createReleases();
  const until = clock.now() + CALL_RING_MS;
  let isKnown = false;
  let isAnswered = false;

  function look() {
    const { status, data } = query.getSnapshot();
    if (status !== 'ready' || !data || isAnswered) return;
    isAnswered = data.peers.some(({ id }) => id !== me().id);
    if (isAnswered || data.ring || !wait || !isCurrent()) return;
    leave();
    // A machine that slept meanwhile finds the ring gone, though nobody declined.
    toast(`${who.name} ${clock.now() < until ? 'declined' : "didn't answer"}`);
  }

  async function begin() {
    const begun = performance.now();
    try {
      await rpc.voice.ring({ dmId });
    } catch (error) {
      if (!isCurrent()) return;
      toast.error(sayError(error, `Couldn't ring ${who.name}.`));
      // In a group, others may be on their way.
      if (target.pair) leave();
      return;
    } finally {
      console.info('[voice call] ring answered', Math.round(performance.now() - begun));
    }
    releases.add(() => {
      if (!isAnswered) rpc.voice.decline({ dmId }).catch(() => {});
    });
    if (!isCurrent()) return;
    releases.add(query.subscribe(() => isKnown && look()));
    // What is known so far is from before the ring.
    await query.refetch();
    isKnown = true;
    look();
  }
  void begin();
  return releases.release;
}
