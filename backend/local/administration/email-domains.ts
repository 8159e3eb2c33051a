import { logAct } from '#backend/local/audit/log-act.ts';
import { authorName, hasEmail } from '#backend/local/people/people.ts';
import { changeServer, requireManaged } from '#backend/local/servers/change-server.ts';
import { forbidden, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Account } from '#backend/local/storage/rows.ts';

export const domainOf = ({ email }: Account): string => email.slice(email.lastIndexOf('@') + 1);

/** Nothing for an address that nobody has verified. */
const verifiedDomain = (account: Account): string | undefined =>
  account.email_verified && hasEmail(account) ? domainOf(account) : undefined;

export const emailDomains: Router<'servers'> = {
  emailDomains({ serverId }, call) {
    const { tables, me } = call;
    const { kind, email_domains: domains = [], members } = requireManaged(call, serverId);
    const business = kind === 'business';
    const outside = members.flatMap(({ person_id }) => {
      const account = tables.accounts.get(person_id);
      const isInside = account && domains.includes(verifiedDomain(account) ?? '');
      return isInside ? [] : [{ name: authorName(tables, person_id) }];
    });
    return { business, domains, own: verifiedDomain(me), outside: domains.length ? outside : [] };
  },

  setEmailDomain({ serverId, domain, on }, call) {
    const { kind, email_domains: domains = [] } = requireManaged(call, serverId);
    if (kind !== 'business') throw forbidden('Only business servers have email domains.');
    if (domains.includes(domain) === on) return;
    // Nobody locks a server to a company that isn't theirs.
    if (on && domain !== verifiedDomain(call.me)) {
      throw new Refusal(403, 'NOT_YOURS', 'Add the domain of your own verified email.');
    }
    const others = domains.filter((one) => one !== domain);
    changeServer(call, serverId, { email_domains: on ? [...others, domain] : others });
    logAct(call, serverId, { kind: 'email_domain', targetName: domain, detail: { on } });
  },
};
