import { rpc } from '#app/runtime/client.ts';
import type { AccountBridge } from '#src/lib/backend/account.ts';

/** The shell's failure codes in the words that the sign-in screens know. */
const WORDS: Partial<Record<string, string>> = {
  TAKEN: 'taken',
  EMAIL_TAKEN: 'email-taken',
  BAD_EMAIL: 'bad-email',
  WRONG: 'wrong',
  SHORT: 'short',
  LIMITED: 'limited',
  CODE: 'code',
};

async function done(call: Promise<{ ok: true } | { ok: false; failure: { code: string } }>) {
  const answer = await call;
  if (!answer.ok) throw new Error(WORDS[answer.failure.code] ?? 'offline');
}

const { account } = rpc;

/** Signs in and out through the shell, which alone holds the account's token. */
export const accountBridge: AccountBridge = {
  async signedIn() {
    const answer = await account.signedIn();
    return answer.ok && answer.value;
  },
  signIn: (email, password, create, name) =>
    done(account.signIn({ email, password, create, name })),
  sendResetCode: (email) => done(account.sendResetCode({ email })),
  resetWithEmailCode: (email, code, password) =>
    done(account.resetWithEmailCode({ email, code, password })),
  async signInWith(provider) {
    await account.signInWith({ provider });
  },
  guest: () => done(account.guest()),
  async signOut() {
    await account.signOut();
  },
};
