/*
 * Decides whether a person may come into a server, and adds them if so. The checks run from what
 * the person can't change, a ban or a pause, through room and email address to the server's rules;
 * the first that fails throws, and nothing is written before all have passed.
 */
import { domainOf } from '#backend/local/people/email-domain.ts';
import { countSeats } from '#backend/local/servers/count-seats.ts';
import { addMember } from '#backend/local/servers/membership.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf } from '#backend/local/shared/rights.ts';
import type { ServerRow } from '#backend/local/storage/rows.ts';

/** Takes a person in who asked for it, once they have done what the server asks of newcomers. */
export function joinServer(call: Call, server: ServerRow, acceptRules = false) {
  const { me, tables, now } = call;
  // Whoever is in already passes without any check, so joining twice does no harm.
  if (memberOf(server, me._id)) return;
  if (tables.bans.has(`${server._id}/${me._id}`)) throw forbidden("You can't join this server.");
  if ((server.joins_paused_until ?? 0) > now()) {
    throw forbidden('Nobody new can join this server just now. Try again later.');
  }
  requireRoom(server);
  requireAddress(call, server);
  // Asked last, so that nobody is made to accept rules of a server that would refuse them anyway.
  if (server.rules && !acceptRules) {
    const message = `${server.name} has rules. Accept them to join.\n\n${server.rules}`;
    throw new Refusal(403, 'NEEDS_RULES', message);
  }
  addMember(call, server, me);
}

/** Whoever joins a business server only chats, until they are given a seat. */
function requireRoom(server: ServerRow) {
  if (server.kind !== 'business') return;
  const { chatOnly, chatOnlyCap } = countSeats(server);
  // Five may chat for each paid seat: with 2 paid the cap is 10 and the eleventh is refused.
  // Without paid seats the cap is 0 and nobody gets in.
  if (chatOnly >= chatOnlyCap) {
    throw forbidden('This server has no room for more people. Ask its owner for a seat.');
  }
}

function requireAddress({ me }: Call, { visibility, email_domains = [] }: ServerRow) {
  // Private servers that name no domains take guests and unverified addresses, too.
  if (visibility !== 'public' && !email_domains.length) return;
  if (me.guest) throw new Refusal(403, 'NEEDS_CLAIM', 'Create an account to join it.');
  const own = domainOf(me);
  if (email_domains.length && !email_domains.includes(own)) {
    throw forbidden(`Only people with an email at ${email_domains.join(' or ')} can join.`);
  }
  if (!me.email_verified) {
    throw new Refusal(403, 'NEEDS_VERIFIED_EMAIL', 'Verify your email to join it.');
  }
}
