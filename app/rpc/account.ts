/*
 * Lets the main window reach the account and turns rejections into codes that the page can tell
 * apart. Input is checked against its schema first, then `account` does the work, and a rejection
 * becomes a declared failure through `fail`. Procedures that declare no errors, such as `signOut`,
 * let the rejection through as it is.
 */
import { z } from 'zod';
import { defineRouter, procedure } from '#app/runtime/index.ts';
import type { Account } from '#app/session/account.ts';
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
import type { Shell } from '#app/shell.ts';

const email = z.string().min(1).max(254);
/**
 * Only the outer bounds: a password of three characters passes here, and it is `account` that
 * rejects it with `ShortPassword`, which becomes `SHORT`. An empty one never gets that far and
 * yields no code.
 */
const password = z.string().min(1).max(128);
const trusted = procedure.trust('window:main');

function failureOf(error: unknown) {
  if (error instanceof NameTaken) return 'TAKEN';
  if (error instanceof EmailTaken) return 'EMAIL_TAKEN';
  if (error instanceof BadEmail) return 'BAD_EMAIL';
  if (error instanceof WrongLogin) return 'WRONG';
  if (error instanceof ShortPassword) return 'SHORT';
  if (error instanceof TooMany) return 'LIMITED';
  // Also catches every error not named above, so a new error class reads as `OFFLINE` until it
  // gets a line here and a code in `errors`.
  return 'OFFLINE';
}

/**
 * Kept apart from `failureOf` because `resetWithEmailCode` declares other codes; a `BadEmail`
 * would end as `OFFLINE` here.
 */
function resetFailureOf(error: unknown) {
  if (error instanceof BadCode) return 'CODE';
  if (error instanceof ShortPassword) return 'SHORT';
  if (error instanceof TooMany) return 'LIMITED';
  return 'OFFLINE';
}

export function createAccountRouter(account: Account, token: TokenKeeper, shell: Shell) {
  return defineRouter({
    signedIn: trusted.handler(async () => {
      // Whoever hears "yes" asks the backend at once, and has to be known there.
      await token.given();
      // Read only after `given()` has resolved; the token's value itself stays out of the answer.
      return token.read() !== undefined;
    }),

    signIn: trusted
      .input(
        z.object({ email, name: z.string().max(64).optional(), password, create: z.boolean() }),
      )
      .errors({
        OFFLINE: {},
        TAKEN: {},
        EMAIL_TAKEN: {},
        BAD_EMAIL: {},
        WRONG: {},
        SHORT: {},
        LIMITED: {},
      })
      .handler(({ input: { email, name = '', password, create }, fail }) => {
        // The name counts for a new account alone; signing in drops it.
        const done = create
          ? account.signUp(email, name, password)
          : account.signIn(email, password);
        return done.catch((error) => fail(failureOf(error), {}));
      }),

    sendResetCode: trusted
      .input(z.object({ email }))
      .errors({ OFFLINE: {}, BAD_EMAIL: {}, LIMITED: {} })
      .handler(({ input, fail }) =>
        account.sendResetCode(input.email).catch((error) => {
          // Relies on `fail` not returning, or the next line would report a second code.
          if (error instanceof BadEmail) fail('BAD_EMAIL', {});
          fail(error instanceof TooMany ? 'LIMITED' : 'OFFLINE', {});
        }),
      ),

    resetWithEmailCode: trusted
      .input(z.object({ email, code: z.string().min(1).max(20), password }))
      .errors({ OFFLINE: {}, CODE: {}, SHORT: {}, LIMITED: {} })
      .handler(({ input, fail }) =>
        account
          .resetWithEmailCode(input.email, input.code, input.password)
          .catch((error) => fail(resetFailureOf(error), {})),
      ),

    signInWith: trusted
      .input(z.object({ provider: z.enum(['discord', 'google', 'microsoft']) }))
      .handler(({ input }) => account.startBrowserSignIn(input.provider)),

    guest: trusted
      .errors({ OFFLINE: {} })
      .handler(({ fail }) => account.guest().catch(() => fail('OFFLINE', {}))),

    signOut: trusted.handler(() => account.signOut()),

    me: trusted
      .errors({ OFFLINE: {} })
      .handler(({ fail }) => account.signedInAccount().catch(() => fail('OFFLINE', {}))),

    signOutEverywhere: trusted.errors({ OFFLINE: {} }).handler(async ({ fail }) => {
      // A failed sign-out ends here, so `signed-out` is sent only once the account is really
      // signed out. Plain `signOut` sends no such event.
      await account.signOut().catch(() => fail('OFFLINE', {}));
      shell.send({ type: 'signed-out' });
    }),
  });
}
