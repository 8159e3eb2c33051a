/**
 * Ends a call in which the person is alone: one of two soon after the other left or didn't come, any
 * other one after a quarter of an hour, with a warning.
 */
import {
  CALL_IDLE_MS,
  CALL_RING_MS,
  CALLER_WAIT_MS,
  IDLE_WARN_MS,
  LEFT_MS,
} from '#common/limits.ts';
import type { Release } from '#common/releases.ts';
import type { CallControl, JoinedCall, VoiceIo } from '#src/calls/controller/voice-io.ts';
import type { CallPerson } from '#src/calls/controller/voice-view.ts';
import type { SfuParticipant } from '#src/calls/media/types.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type Io = Pick<VoiceIo, 'clock' | 'cue'>;

const NOBODY = { calling: undefined, awaited: undefined, leftBy: undefined };

export function keepCompany(call: JoinedCall, voice: CallControl, { clock, cue }: Io) {
  const { target, client, releases } = call;
  const { joined } = client.participants;
  const own = client.self.customParticipantId;
  const warning = `voice-idle-${client.self.peerId}`;
  let stop: Release = () => {};

  /** Another window of theirs is no company, least of all one that has crashed. */
  const isAlone = () => joined.toArray().every(({ userId }) => userId === own);

  /** Leaves with a word about why, unless somebody comes before. */
  function leaveAfter(ms: number, title: string, description?: string) {
    stop = clock.after(ms, () => {
      voice.leave();
      toast(title, { description });
    });
  }

  function waitFor({ name }: CallPerson, why: 'calling' | 'awaited' | 'leftBy') {
    if (why === 'calling') leaveAfter(CALL_RING_MS, `${name} didn't answer`);
    else if (why === 'leftBy') leaveAfter(LEFT_MS, `${name} left the call`);
    else {
      leaveAfter(
        CALLER_WAIT_MS,
        `${name} couldn't connect`,
        'The call ended. You can call them back.',
      );
    }
  }

  function idle() {
    const place = target.dm ? 'call' : 'voice channel';
    const warn = clock.after(CALL_IDLE_MS - IDLE_WARN_MS, () =>
      toast(`You're alone here. You'll leave this ${place} in a minute.`, {
        id: warning,
        duration: IDLE_WARN_MS,
        action: { label: 'Stay', onClick: look },
      }),
    );
    leaveAfter(CALL_IDLE_MS, 'You left because you were alone for a while');
    const stopLeaving = stop;
    stop = () => {
      warn();
      stopLeaving();
      toast.dismiss(warning);
    };
  }

  /** Begins anew whenever somebody comes or goes. */
  function look() {
    stop();
    stop = () => {};
    if (!isAlone()) return;
    const { calling, awaited, leftBy } = voice.get();
    if (calling) waitFor(calling, 'calling');
    else if (awaited) waitFor(awaited, 'awaited');
    else if (leftBy) waitFor(leftBy, 'leftBy');
    else if (!target.pair) idle();
  }

  const come = () => {
    cue('peer-join');
    if (!isAlone()) voice.set(NOBODY);
    look();
  };
  const go = ({ userId: id, name }: SfuParticipant) => {
    cue('peer-leave');
    if (target.pair && id !== own && isAlone()) voice.set({ leftBy: { id, name } });
    look();
  };
  joined.on('participantJoined', come);
  joined.on('participantLeft', go);
  releases.add(() => {
    joined.off('participantJoined', come);
    joined.off('participantLeft', go);
    stop();
  });
  if (!isAlone()) voice.set(NOBODY);
  look();
}
