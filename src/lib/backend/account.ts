import { type Clock, wait } from '#realtime/clock.ts';
import { wordOf } from '#src/lib/backend/failures.ts';

type Provider = 'discord' | 'google' | 'microsoft';

/** The account calls that go through the shell. They fail with one short word. */
export type AccountBridge = {
  signedIn(): Promise<boolean>;
  signIn(email: string, password: string, create: boolean, name?: string): Promise<void>;
  signInWith(provider: Provider): Promise<void>;
  sendResetCode(email: string): Promise<void>;
  resetWithEmailCode(email: string, code: string, password: string): Promise<void>;
  guest(): Promise<void>;
  signOut(): Promise<void>;
};

type AccountOptions = {
  bridge: () => AccountBridge;
  clock: Clock;
  reauth: () => Promise<void>;
  onSignedOut: () => void;
};

/** A second try wouldn't change these. */
const FINAL = ['taken', 'email-taken', 'bad-email', 'wrong', 'short', 'limited'];
const AGAIN_MS = 800;

/** Signing in and out. Whatever fails, fails with the shell's word. */
export function createAccount(options: AccountOptions) {
  const { bridge, clock, reauth } = options;
  let typedName: string | undefined;

  /** Tries a second time when the first got no answer. */
  async function signInTwice(email: string, password: string, create: boolean, name?: string) {
    try {
      return await bridge().signIn(email, password, create, name);
    } catch (failure) {
      if (FINAL.includes(wordOf(failure))) throw failure;
    }
    await wait(clock, AGAIN_MS);
    try {
      await bridge().signIn(email, password, create, name);
    } catch (failure) {
      if (!create || !['taken', 'email-taken'].includes(wordOf(failure))) throw failure;
      // Perhaps by the first try, whose answer was lost.
      await bridge()
        .signIn(email, password, false)
        .catch(() => {
          throw failure;
        });
    }
  }

  return {
    async signIn(email: string, password: string, create: boolean, name?: string) {
      await signInTwice(email, password, create, name);
      if (create) typedName = name;
      await reauth();
    },

    /** The name as it was written at the last sign-up, once. */
    takeTypedName() {
      const name = typedName;
      typedName = undefined;
      return name;
    },

    /** Goes on in the system's browser; the shell tells when it is done. */
    signInWith: (provider: Provider) => bridge().signInWith(provider),

    sendResetCode: (email: string) => bridge().sendResetCode(email),

    async resetWithEmailCode(email: string, code: string, password: string) {
      await bridge().resetWithEmailCode(email, code, password);
      await reauth();
    },

    async startGuest() {
      await bridge().guest();
      await reauth();
    },

    async signOut() {
      await bridge().signOut();
      await reauth();
      options.onSignedOut();
    },
  };
}
