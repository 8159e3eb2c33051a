import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { AppDomains, PublishedApp } from '#backend/records/published-app.ts';

const ofApp = { projectId: id };
const ofDomain = z.object({ ...ofApp, domainId: id });

export const apps = {
  server: procedure(z.object({ serverId: id })).answers<{
    apps: PublishedApp[];
    /** The person may change domains and sign-in. */
    canChange: boolean;
  }>(),
  /** The person's own, and the business servers that these can move to. */
  mine: procedure(nothing).answers<{
    apps: PublishedApp[];
    servers: { id: string; name: string }[];
  }>(),
  move: procedure(z.object({ ...ofApp, serverId: id })).answers<void>(),

  domains: procedure(z.object(ofApp)).answers<AppDomains>(),
  addDomain: procedure(
    z.object({ ...ofApp, hostname: z.string().trim().min(1).max(253) }),
  ).answers<void>(),
  /** Looks whether the domain leads here by now. */
  domainStatus: procedure(ofDomain).answers<{ status: string }>(),
  removeDomain: procedure(ofDomain.extend({ hostname: z.string().max(253) })).answers<void>(),
  /** Lets only people of the company in, or everybody again. */
  protect: procedure(z.object({ ...ofApp, on: z.boolean() })).answers<void>(),
};

export const platform = {
  openPreview: procedure(z.object(ofApp)).answers<{ url: string }>(),
};
