/** The organization that a server is connected with, as its settings tell of it. */
export type GithubOrg = {
  organizationLogin: string;
  /** "all", or only those that were chosen. */
  repositorySelection: 'all' | 'selected';
  /** By their names: what may be done. */
  permissions: Record<string, string>;
  verifiedAt: number;
};

export type GithubConnection = {
  organization?: string;
  /** Another one each time that the connection has changed. */
  generation?: string;
  installationId?: number;
};

export type ListedRepository = { id: number; full_name: string; private: boolean };
