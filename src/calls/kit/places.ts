import type { SfuClient, SfuParticipant, SfuSelf } from '#src/calls/media/types.ts';
import type { CallShare } from '#storybook/src/components/app/call/call-shares.tsx';

/** A window in the call: the person's own, or another one. */
export type CallPlace = SfuSelf | SfuParticipant;

/** The own place first. */
export const placesOf = ({ self, participants }: SfuClient): CallPlace[] => [
  self,
  ...participants.joined.toArray(),
];

/** Who shares their screen. Somebody who does so from two places stands there once. */
export function sharesIn(places: readonly CallPlace[]): CallShare[] {
  const own = places[0]?.customParticipantId;
  const shares = new Map<string, CallShare>();
  for (const { customParticipantId: id, name, screenShareEnabled } of places) {
    if (screenShareEnabled && id && !shares.has(id)) shares.set(id, { id, name, own: id === own });
  }
  return [...shares.values()];
}
