import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { ConnectorCommand } from '#backend/records/command.ts';
import type { Connector, ConnectorList, ConnectorListing } from '#backend/records/connector.ts';

/** A connector goes by its name within its environment. */
const one = z.object({ environmentId: id, name: z.string().min(1).max(100) });

export const connectors = {
  commands: procedure(z.object({ channelId: id })).answers<ConnectorCommand[]>(),

  list: procedure(
    z.object({ environmentId: id, serverId: z.string().max(200).optional() }),
  ).answers<ConnectorList>(),

  search: procedure(z.object({ query: z.string().max(100) })).answers<ConnectorListing[]>(),

  /** Asks it for its tools. */
  check: procedure(one).answers<Pick<Connector, 'status' | 'error'>>(),

  /** Answers with the page to sign in at. It leads back to the backend's own, whatever is asked for. */
  signIn: procedure(
    one.extend({
      callbackUrl: z.string().max(500),
      clientId: z.string().max(300).optional(),
      clientSecret: z.string().max(500).optional(),
    }),
  ).answers<{ url: string }>(),

  signOut: procedure(one).answers<void>(),
};
