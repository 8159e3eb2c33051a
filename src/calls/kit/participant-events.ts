import { useMemo, useSyncExternalStore } from 'react';
import type { Release } from '#common/releases.ts';
import type { SfuClient } from '#src/calls/media/types.ts';

type EventName = 'audioUpdate' | 'videoUpdate' | 'screenShareUpdate';

/** Counts what happens to the people of a call: the named events, and who comes and goes. */
export function participantEventStore(
  { self, participants: { joined } }: SfuClient,
  events: readonly EventName[],
) {
  let revision = 0;
  return {
    read: () => revision,
    subscribe(notify: () => void): Release {
      const hear = () => {
        revision++;
        notify();
      };
      const ofOthers = [...events, 'participantJoined', 'participantLeft'] as const;
      for (const event of ofOthers) joined.on(event, hear);
      for (const event of events) self.on(event, hear);
      return () => {
        for (const event of ofOthers) joined.off(event, hear);
        for (const event of events) self.off(event, hear);
      };
    },
  };
}

const SILENT = { read: () => 0, subscribe: (): Release => () => {} };

/** Draws its caller again after each of them, and for nothing else in the call. */
export function useParticipantEvents(meeting: SfuClient | undefined, ...events: EventName[]) {
  const names = events.join();
  const store = useMemo(
    () => (meeting ? participantEventStore(meeting, names.split(',') as EventName[]) : SILENT),
    [meeting, names],
  );
  useSyncExternalStore(store.subscribe, store.read);
}
