/** What the computers of bots run with: their network, variables, plugins and connectors. */
export type Environment = {
  network: 'full' | 'limited' | 'none';
  packageManagers: boolean;
  domains: string[];
  /** One KEY=value a line. Everybody in the project reads them. */
  variables: string;
  /** A script for the shell. */
  setup: string;
  /** Repositories of skills, as "owner/name". */
  plugins: string[];
  connectors: ConnectorLink[];
};

/** What several people may add to at once. */
export type EnvironmentLists = Pick<
  Environment,
  'domains' | 'variables' | 'plugins' | 'connectors'
>;

export type ConnectorLink = { name: string; url: string };

/** Goes with requests to its hosts. Its value is never read back. */
export type NetworkSecret = {
  id: string;
  name: string;
  hosts: string[];
  header: string;
  /** Stands before the value. */
  prefix: string;
};

/** The environment that something runs with, and whether the asking person may change it. */
export type EnvironmentRef = {
  id: string;
  name: string;
  canEdit: boolean;
  /** It is the project's own setup, which got a name with its first connector. */
  own?: boolean;
};

export type EnvironmentChoice = { id: string; name: string; owner: 'server' | 'person' };
