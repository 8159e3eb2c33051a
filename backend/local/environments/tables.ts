import { Table } from '#backend/local/storage/table.ts';
import type { ConnectorTool } from '#backend/records/connector.ts';
import type { Environment, NetworkSecret } from '#backend/records/environment.ts';

/**
 * What the computers of bots run with.
 *
 * A project that none is attached to has a setup of its own: it stands here, too, under the project's
 * target, without a name, and in no list.
 */
export type EnvironmentRow = Omit<Environment, 'variables'> & {
  id: string;
  name: string;
  /** Its part of the commands of its connectors. */
  slug: string;
  /** Empty for a person's own. */
  server_id: string;
  by_id: string;
  /** Its variables, which the records keep from whoever has the file. */
  sealed?: string;
  /** What it was made for: it goes with that, unless something else runs with it. */
  home?: string;
};

export type SecretRow = NetworkSecret & { environment_id: string; sealed: string };

/** A tool as models are told of it. */
export type KeptTool = ConnectorTool & { input: object };

/** What is known of a connector of an environment, which itself names only its address. */
export type ConnectorRow = {
  environment_id: string;
  status: 'unknown' | 'ready' | 'needs_sign_in' | 'failed';
  error?: string;
  tools: KeptTool[];
  /** Somebody has signed it in: all that takes, as JSON. */
  sealed?: string;
  /** When somebody last signed it in or out. */
  signed_at?: number;
  /** Sealed as well: what the service knows this backend as, where somebody has registered it there. */
  client?: string;
};

export const environmentTables = () => ({
  environments: new Table<EnvironmentRow>(),
  /** By target: "project:<group>", "server:<server>" or "user:<bot>". */
  attached: new Table<{ environment_id: string }>(),
  secrets: new Table<SecretRow>(),
  /** "<environment>/<name>" */
  connectors: new Table<ConnectorRow>(),
});
