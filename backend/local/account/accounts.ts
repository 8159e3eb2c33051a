/*
 * Finds, checks and creates accounts, with a mail address compared in trimmed lower case. Logging
 * in goes from the address to the account and then to its password, under a limit on guesses.
 * Signing up runs in two steps: `readSignUp` does the slow hashing and builds the record, then
 * `signUp` checks what is taken and stores it without a pause in between.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { hashPassword, isPassword } from '#backend/local/account/passwords.ts';
import { addMember } from '#backend/local/servers/membership.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { username } from '#common/username.ts';

const address = z.email().max(254);

/** An address in the form in which it is kept and compared. */
export function checkEmail(email: string): string {
  const { data } = address.safeParse(email.trim().toLowerCase());
  if (!data) throw new Refusal(400, 'INVALID_EMAIL', "That doesn't look like an email.");
  return data;
}

export const findByEmail = ({ accounts }: Tables, email: string) =>
  accounts.find((account) => account.email === email.trim().toLowerCase());

/** Whose email and password these are. */
export async function findByLogin(
  backend: Backend,
  email: string,
  password: string,
): Promise<Account | undefined> {
  const account = findByEmail(backend.tables, email);
  return account && (await isOwnPassword(backend, account, password)) ? account : undefined;
}

/** Refuses who has guessed too often. */
export async function isOwnPassword(
  { guesses }: Backend,
  { _id, password }: Account,
  tried: string,
): Promise<boolean> {
  // Patience is checked and the try counted before the await. Of 30 tries at once, 20 get as far
  // as hashing and the other 10 are refused.
  guesses.requirePatience(`password:${_id}`);
  guesses.count(`password:${_id}`);
  const isRight = await isPassword(tried, password);
  // A right password clears the count, so earlier slips don't add up against the owner.
  if (isRight) guesses.forget(`password:${_id}`);
  return isRight;
}

export function requireFreeEmail(tables: Tables, email: string) {
  if (findByEmail(tables, email)) {
    throw new Refusal(422, 'USER_ALREADY_EXISTS', 'That email already has an account.');
  }
}

/** Checks a wish for an account name. */
export function requireFreeName({ accounts }: Tables, name: string) {
  // A name has to be its own normal form already: "Zoë M" would become "zoem", so it is refused
  // here, not silently changed.
  if (!/[a-z0-9]/.test(name) || name.length > 64 || username(name) !== name) {
    throw new Refusal(400, 'INVALID_USERNAME', 'Usernames need at least one letter or number.');
  }
  if (accounts.find((account) => account.name === name)) {
    throw new Refusal(422, 'USERNAME_IS_ALREADY_TAKEN', 'That username is taken.');
  }
}

/**
 * `fields` is spread last, so whatever the caller gives wins over these defaults.
 */
export const newAccount = (fields: Pick<Account, 'name'> & Partial<Account>): Account => ({
  _id: randomUUID(),
  auth_id: randomUUID(),
  display: null,
  avatar: '',
  status: 'online',
  custom: '',
  customUntil: 0,
  email: `${fields.name}@guest.invalid`,
  email_verified: false,
  guest: false,
  password: null,
  dm_public: true,
  resident: false,
  ...fields,
});

/** Keeps a new account, which is a member of the community from the start. */
export function admit(backend: Backend, account: Account) {
  const { accounts, servers } = backend.tables;
  accounts.set(account._id, account);
  for (const server of servers.filter(({ for_everybody }) => for_everybody)) {
    addMember(backend, server, account);
  }
}

/** The account that somebody asks for. */
export async function readSignUp(wish: {
  email: string;
  username: string;
  password: string;
}): Promise<Account> {
  // A bad address is refused before any time goes into hashing.
  const email = checkEmail(wish.email);
  const password = await hashPassword(wish.password);
  return newAccount({ name: wish.username, email, password, guest: email.endsWith('.invalid') });
}

/**
 * Has to stay free of awaits, or two sign-ups could both find a name free. The name is checked
 * first, so repeating a whole sign-up reports the name as taken.
 */
export function signUp(backend: Backend, account: Account) {
  requireFreeName(backend.tables, account.name);
  requireFreeEmail(backend.tables, account.email);
  admit(backend, account);
}
