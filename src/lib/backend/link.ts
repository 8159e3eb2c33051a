/** The page's own link to the backend. */
import { systemClock } from '#realtime/clock.ts';
import { browserSurroundings } from '#realtime/surroundings.ts';
import { createLink } from '#src/lib/backend/create-link.ts';
import { pageFetch } from '#src/lib/backend/page-fetch.ts';
import { syncFlag } from '#src/sync/sync-flags.ts';

/**
 * Made once, when this module is first loaded, so its importers share one session, one query store
 * and one live stream. Until connect has been called there is no bridge, and account work that
 * needs it throws.
 */
const link = createLink({
  fetch: pageFetch,
  openSource: (address) => new EventSource(address),
  openSocket: (address) => new WebSocket(address),
  clock: systemClock,
  surroundings: browserSurroundings,
  syncFlag,
  log: (message, failure) => console.error(message, failure),
});

/**
 * These can be taken out of the link because connect works on variables of createLink, not on
 * this.
 */
export const { backendUrl, connect, live, rpc, session, sockets, streamStatus } = link;
export const { reauth } = session;
export const { watchChannel } = link.sync;
export const {
  addEmail,
  claim,
  deleteAccount,
  makeResetCode,
  resetPassword,
  resetWithEmailCode,
  sendResetCode,
  signIn,
  signInWith,
  signOut,
  startGuest,
  takeTypedName,
  verifyEmail,
} = link.account;
