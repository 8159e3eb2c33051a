import type { AccountBridge } from '#src/lib/backend/account.ts';

const no = () => Promise.reject(new Error('offline'));

/** As a shell that holds a token. */
export const signedInBridge: AccountBridge = {
  signedIn: async () => true,
  signIn: no,
  signInWith: no,
  sendResetCode: no,
  resetWithEmailCode: no,
  guest: no,
  signOut: no,
};
