import { offer } from '#src/workspace/features.ts';
import { can, type Place } from '#src/workspace/place-store.ts';

/** Whether the person can make bots where they are. In conversations everybody may. */
export const mayMakeBots = (place: Place): boolean =>
  !!offer('setUpBot') && (!place.server || can(place, 'can_create_bots'));
