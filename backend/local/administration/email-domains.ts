/*
 * Shows and changes which email domains a business server takes its members from. Both handlers
 * start with requireManaged and work on the domains it returns. A change writes the whole new list
 * through changeServer and is logged only after that.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { verifiedDomain } from '#backend/local/people/email-domain.ts';
import { authorName } from '#backend/local/people/people.ts';
import { changeServer, requireManaged } from '#backend/local/servers/change-server.ts';
import { forbidden, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const emailDomains: Router<'servers'> = {
  emailDomains({ serverId }, call) {
    const { tables, me } = call;
    const { kind, email_domains: domains = [], members } = requireManaged(call, serverId);
    const business = kind === 'business';
    const outside = members.flatMap(({ person_id }) => {
      const isInside = domains.includes(verifiedDomain(tables.accounts.get(person_id)) ?? '');
      return isInside ? [] : [{ name: authorName(tables, person_id) }];
    });
    // While no domain is set there is nothing to be outside of, so nobody is listed.
    return { business, domains, own: verifiedDomain(me), outside: domains.length ? outside : [] };
  },

  setEmailDomain({ serverId, domain, on }, call) {
    const { kind, email_domains: domains = [] } = requireManaged(call, serverId);
    if (kind !== 'business') throw forbidden('Only business servers have email domains.');
    // Asking for what already holds ends here, with no write and no second log entry.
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
