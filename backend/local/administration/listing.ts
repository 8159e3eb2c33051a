/** What people who haven't joined see of a public server, and whether the directory has it. */
import { randomBytes } from 'node:crypto';
import { hashOf } from '#backend/local/account/sessions.ts';
import { authorName, hasEmail } from '#backend/local/people/people.ts';
import {
  changeServer,
  requireOwned,
  requireWrittenServer,
} from '#backend/local/servers/change-server.ts';
import { tellOperators } from '#backend/local/shared/operators.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { page, toApp } from '#backend/local/web/page.ts';
import type { Route } from '#backend/local/web/route.ts';

export const listing: Router<'servers'> = {
  setDescription({ serverId, description }, call) {
    // Called for its refusal alone: it has to come before the change, which is then not reached.
    requireWrittenServer(call, serverId);
    changeServer(call, serverId, { description });
  },

  setRules({ serverId, rules }, call) {
    requireWrittenServer(call, serverId);
    changeServer(call, serverId, { rules });
  },

  askListing({ serverId }, call) {
    const server = requireOwned(call, serverId);
    const { name, visibility, description, rules, listed } = server;
    // Asking again once listed does nothing: no new code is made and the operators aren't told.
    if (listed) return;
    if (visibility !== 'public') throw refuse('Make the server public first.');
    // An empty text counts as missing too.
    if (!description || !rules) throw refuse('Write a description and rules first.');
    if (!call.me.email_verified || !hasEmail(call.me)) throw refuse('Verify your email first.');
    // The 16 bytes become 32 hex digits. Only their hash is stored; the code itself goes out in
    // the message to the operators. Asking again overwrites the hash, so an earlier link stops
    // working.
    const code = randomBytes(16).toString('hex');
    changeServer(call, serverId, { listing_ask: hashOf(code) });
    tellOperators(
      call,
      `${authorName(call.tables, call.me._id)} asks to list the server "${name}" in Find a server. To list it, open ${call.address()}/listing/${code}`,
    );
  },
};

/**
 * The refusals of askListing share this status and code, and differ in their message alone.
 */
const refuse = (message: string) => new Refusal(400, 'NOT_READY', message);

export const listingRoutes: Route[] = [
  {
    method: 'GET',
    path: '/s/',
    run({ backend, rest }) {
      // A private server gets the same page as an unknown id, so the answer doesn't tell that it
      // exists.
      const server = backend.tables.servers.get(rest);
      if (server?.visibility !== 'public') return page('There’s no public server here', '', 404);
      return toApp(`Join ${server.name}`, `plenora://join/${server._id}`);
    },
  },
  {
    method: 'GET',
    path: '/listing/',
    run({ backend: { tables, records, hub }, rest }) {
      // The code from the link is hashed again to find its server. One that hasn't asked has no
      // hash to match.
      const server = tables.servers.find(({ listing_ask }) => listing_ask === hashOf(rest));
      if (!server) return page('This link doesn’t work any more', '', 404);
      records.together(() => {
        // Clearing the hash makes the link work once: opened again, it leads to the 404 page
        // above.
        tables.servers.patch(server._id, { listed: true, listing_ask: undefined });
        hub.fire(`members:server:${server._id}`);
      });
      return page(`${server.name} is listed now`, '');
    },
  },
];
