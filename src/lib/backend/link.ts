/** The page's own link to the backend. */
import { systemClock } from '#realtime/clock.ts';
import { browserSurroundings } from '#realtime/surroundings.ts';
import { createLink } from '#src/lib/backend/create-link.ts';

const link = createLink({
  fetch: (address, options) => fetch(address, options),
  clock: systemClock,
  surroundings: browserSurroundings,
});

export const { live, rpc } = link;
export const { backendUrl } = link.address;
