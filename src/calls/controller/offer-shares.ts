/** Tells the person when somebody else in their call begins to share their screen. */
import type { CallControl, JoinedCall } from '#src/calls/controller/voice-io.ts';
import type { SfuParticipant } from '#src/calls/media/types.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const SHOWN_MS = 8_000;

export function offerShares({ target, client, releases }: JoinedCall, voice: CallControl) {
  const { joined } = client.participants;
  const own = client.self.customParticipantId;
  // Keyed by participant, not by user, so two windows of one person have separate toasts, and a
  // later call can find the one to dismiss.
  const idOf = ({ id }: SfuParticipant) => `voice-share-${id}`;

  function offer(participant: SfuParticipant) {
    const { userId, name, screenShareEnabled } = participant;
    // Comes before the checks below, so a share that ended takes its toast along even if it was
    // being watched.
    if (!screenShareEnabled) {
      toast.dismiss(idOf(participant));
      return;
    }
    // Another window of theirs may be the one that shares.
    if (userId === own || voice.get().watching === userId) return;
    toast(`${name} is sharing their screen`, {
      id: idOf(participant),
      duration: SHOWN_MS,
      action: { label: 'Watch', onClick: () => voice.watch(target, userId) },
    });
  }
  const withdraw = (participant: SfuParticipant) => toast.dismiss(idOf(participant));
  // Runs when the call's state changes, so the offer goes however the watching began, not just
  // through its button.
  const withdrawWatched = () => {
    const { watching } = voice.get();
    for (const each of joined.toArray()) if (each.userId === watching) withdraw(each);
  };

  joined.on('screenShareUpdate', offer);
  joined.on('participantLeft', withdraw);
  releases.add(voice.subscribe(withdrawWatched));
  // Whoever left earlier had their toast withdrawn then, so those still joined are enough here.
  releases.add(() => {
    joined.off('screenShareUpdate', offer);
    joined.off('participantLeft', withdraw);
    for (const participant of joined.toArray()) withdraw(participant);
  });
}
