/** Signing in, up and out: every call that the shell makes to the backend's account endpoints. */
import { randomBytes, randomInt } from 'node:crypto';
import { z } from 'zod';
import type { Platform } from '#app/platform/platform.ts';
import { createDeviceId } from '#app/session/device-id.ts';
import {
  BadCode,
  BadEmail,
  EmailTaken,
  NameTaken,
  ShortPassword,
  TooMany,
  WrongLogin,
} from '#app/session/failures.ts';
import type { TokenKeeper } from '#app/session/token.ts';
import { username } from '#common/username.ts';
import type { Fetch } from '#realtime/rpc.ts';

const GUEST_TRIES = 5;
/** Reserved, so that no mail to a guest ever reaches anybody. */
const GUEST_DOMAIN = 'guests.plenora.invalid';

const failureBody = z.object({ code: z.string() });
const sessionBody = z.object({
  user: z.object({ username: z.string().nullish(), email: z.string().nullish() }),
});

type Answer = { ok: boolean; status: number; code: string; token: string | null };

export type Account = ReturnType<typeof createAccount>;

export function createAccount(
  { app, time, desktop }: Platform,
  backend: string,
  token: TokenKeeper,
  fetch: Fetch,
) {
  const deviceId = createDeviceId({ app, time });
  /** Of a browser sign-in that hasn't come back yet. */
  let pendingState: string | undefined;

  async function post(path: string, body: object): Promise<Answer> {
    const response = await fetch(`${backend}/api/auth/${path}`, {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        origin: backend,
        'x-plenora-device': deviceId(),
      },
      body: JSON.stringify(body),
    });
    if (response.status === 429) throw new TooMany();
    const answer: unknown = await response.json().catch(() => undefined);
    return {
      ok: response.ok,
      status: response.status,
      code: failureBody.safeParse(answer).data?.code ?? '',
      token: response.headers.get('set-auth-token'),
    };
  }

  /** Without its token a success signs nobody in. */
  async function keepToken({ token: fresh }: Answer) {
    if (!fresh) throw new Error('The backend signed in without giving a token');
    await token.keep(fresh);
  }

  async function signIn(email: string, password: string) {
    const answer = await post('sign-in/email', { email: email.trim(), password });
    if (answer.ok) return keepToken(answer);
    const wrong = ['INVALID_EMAIL_OR_PASSWORD', 'INVALID_EMAIL'].includes(answer.code);
    if (wrong || answer.status === 401) throw new WrongLogin();
    throw new Error(`Sign-in failed: ${answer.status}`);
  }

  /** Who is signed in; guests show no e-mail address. */
  async function signedInAccount() {
    const bearer = token.read();
    if (!bearer) return null;
    const response = await fetch(`${backend}/api/auth/get-session`, {
      headers: { authorization: `Bearer ${bearer}` },
    });
    const { user } = sessionBody.parse(await response.json());
    const email = user.email?.endsWith('.invalid') ? null : user.email;
    return { name: user.username ?? null, email: email ?? null };
  }

  return {
    signIn,
    signedInAccount,

    async signUp(email: string, typedName: string, password: string) {
      const name = username(typedName);
      const account = { email: email.trim(), username: name, password, name };
      const answer = await post('sign-up/email', account);
      if (answer.ok) return keepToken(answer);
      if (answer.code.startsWith('USER_ALREADY_EXISTS')) throw new EmailTaken();
      switch (answer.code) {
        case 'PASSWORD_TOO_SHORT':
          throw new ShortPassword();
        case 'INVALID_EMAIL':
        case 'VALIDATION_ERROR':
          throw new BadEmail();
        case 'USERNAME_IS_ALREADY_TAKEN':
        case 'INVALID_USERNAME':
        case 'FAILED_TO_CREATE_USER':
          throw new NameTaken();
      }
      throw new Error(`Sign-up failed: ${answer.status}`);
    },

    async sendResetCode(email: string) {
      const answer = await post('email-otp/request-password-reset', { email: email.trim() });
      if (answer.status === 400) throw new BadEmail();
      if (!answer.ok) throw new Error(`Reset failed: ${answer.status}`);
    },

    async resetWithEmailCode(email: string, code: string, password: string) {
      const answer = await post('email-otp/reset-password', {
        email: email.trim(),
        otp: code.trim(),
        password,
      });
      if (answer.code === 'PASSWORD_TOO_SHORT') throw new ShortPassword();
      if (answer.status === 429) throw new TooMany();
      if (answer.status === 400 || answer.status === 403) throw new BadCode();
      if (!answer.ok) throw new Error(`Reset failed: ${answer.status}`);
      await signIn(email, password);
    },

    /** An account that nobody had to think up; its password is never stored or shown. */
    async guest() {
      // The page's own requests may have gone out without the token, and a guest has no other way back.
      if (await signedInAccount().catch(() => null)) return token.give();
      for (let tries = 0; tries < GUEST_TRIES; tries++) {
        const name = `guest-${randomInt(1000, 10_000)}`;
        const answer = await post('sign-up/email', {
          username: name,
          password: randomBytes(18).toString('base64url'),
          name,
          email: `${name}@${GUEST_DOMAIN}`,
        });
        if (answer.ok) return keepToken(answer);
        // The name is taken: try the next one.
        if (answer.status === 422 || answer.status === 400) continue;
        throw new Error(`Guest sign-up failed: ${answer.status}`);
      }
      throw new Error('Guest sign-up failed: every name was taken');
    },

    startBrowserSignIn(provider: string) {
      pendingState = randomBytes(24).toString('base64url');
      desktop.openExternal(`${backend}/sign-in/${provider}?app=${pendingState}`);
    },

    /** False, and nothing changes, unless this is the sign-in that was begun here. */
    async finishBrowserSignIn(oneTimeToken: string, state: string): Promise<boolean> {
      if (!pendingState || state !== pendingState) return false;
      pendingState = undefined;
      try {
        const answer = await post('one-time-token/verify', { token: oneTimeToken });
        if (!answer.ok || !answer.token) return false;
        await token.keep(answer.token);
        return true;
      } catch {
        // The person sees the sign-in screen still standing, and can begin again.
        return false;
      }
    },

    async signOut() {
      // The key store may still be locked, and the session in it is the one to end.
      await token.given();
      const bearer = token.read();
      if (bearer) {
        const { ok, status } = await fetch(`${backend}/api/auth/sign-out`, {
          method: 'POST',
          headers: {
            authorization: `Bearer ${bearer}`,
            'content-type': 'application/json',
            origin: backend,
          },
          body: '{}',
        });
        // 401: the backend had forgotten it already.
        if (!ok && status !== 401) throw new Error(`Sign-out failed: ${status}`);
      }
      // Somebody else may have signed in meanwhile.
      if (token.read() === bearer) await token.keep(undefined);
    },
  };
}
