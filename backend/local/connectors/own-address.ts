/** The backend may stand at another address after each start: what leads to itself is kept without it. */
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

const OWN = 'backend:';

/** Where a connector reaches this machine: the backend is there for those alone that lead to it. */
export const reachedHere = (
  { address, testServices }: Pick<Backend, 'address' | 'testServices'>,
  url: string,
): readonly string[] =>
  url.startsWith(`${address()}/`) ? [address(), ...testServices] : testServices;

export const toldUrl = ({ address }: Pick<Backend, 'address'>, kept: string): string =>
  kept.startsWith(OWN) ? address() + kept.slice(OWN.length) : kept;

/** Connectors are reached by https alone, but for what the backend itself brings. */
export function keptUrl(
  { address, testServices }: Pick<Backend, 'address' | 'testServices'>,
  url: string,
): string {
  if (url.startsWith(`${address()}/`)) return OWN + url.slice(address().length);
  if (testServices.some((origin) => url.startsWith(`${origin}/`))) return url;
  if (!/^https:\/\/\S+$/i.test(url) || !URL.canParse(url)) {
    throw new Refusal(400, 'BAD_LINK', 'The server link starts with https://.');
  }
  const { username, password } = new URL(url);
  if (username || password) {
    throw new Refusal(400, 'BAD_LINK', 'A link can’t hold a password.');
  }
  return url;
}
