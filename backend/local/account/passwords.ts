/*
 * Turns passwords into salted scrypt hashes and checks tries against them. Both directions share
 * the "salt.hash" text form and the key length, so changing either locks out the accounts already
 * stored.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { Refusal } from '#backend/local/shared/refusal.ts';

const derive = promisify<string, Buffer, number, Buffer>(scrypt);
const SHORTEST = 8;
const LONGEST = 128;
const KEY_BYTES = 32;

/** Salt and hash, in hex. */
export async function hashPassword(password: string): Promise<string> {
  if (password.length < SHORTEST) {
    throw new Refusal(400, 'PASSWORD_TOO_SHORT', `Use ${SHORTEST} characters or more.`);
  }
  if (password.length > LONGEST) {
    throw new Refusal(400, 'PASSWORD_TOO_LONG', `Use at most ${LONGEST} characters.`);
  }
  // A fresh salt each time gives equal passwords different texts.
  const salt = randomBytes(16);
  return `${salt.toString('hex')}.${(await derive(password, salt, KEY_BYTES)).toString('hex')}`;
}

/**
 * An account without a password, stored as null, matches nothing.
 */
export async function isPassword(password: string, stored: string | null): Promise<boolean> {
  const [salt, hash] = (stored ?? '').split('.');
  if (!salt || !hash) return false;
  const tried = await derive(password, Buffer.from(salt, 'hex'), KEY_BYTES);
  // Throws on unequal lengths, so the stored hash must have KEY_BYTES bytes.
  return timingSafeEqual(tried, Buffer.from(hash, 'hex'));
}
