import { hasEmail } from '#backend/local/people/people.ts';
import type { Account } from '#backend/local/storage/rows.ts';

export const domainOf = ({ email }: Account): string => email.slice(email.lastIndexOf('@') + 1);

/** Nothing for an address that nobody has verified. */
export const verifiedDomain = (account: Account | undefined): string | undefined =>
  account?.email_verified && hasEmail(account) ? domainOf(account) : undefined;
