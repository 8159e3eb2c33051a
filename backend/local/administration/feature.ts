/*
 * Joins the procedures and web routes of this folder into one feature, and has bots forgotten when
 * they are removed.
 */
import { forgetBot } from '#backend/local/administration/bot-standing.ts';
import { emailDomains } from '#backend/local/administration/email-domains.ts';
import { listing, listingRoutes } from '#backend/local/administration/listing.ts';
import { permissions } from '#backend/local/administration/permissions.ts';
import { visibility } from '#backend/local/administration/visibility.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** What the people who run a server decide about it. */
export const administration: Feature = {
  start(backend) {
    backend.events.removed.listen((id) => forgetBot(backend, id));
    // The three groups are spread into one router, so their procedure names must differ: a later
    // one would replace an earlier one.
    return {
      procedures: { members: permissions, servers: { ...visibility, ...listing, ...emailDomains } },
      routes: listingRoutes,
    };
  },
};
