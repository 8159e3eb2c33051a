import { Table } from '#backend/local/storage/table.ts';
import type { ProjectRepository } from '#backend/records/project.ts';

/** What a server reaches of the repositories. It goes by the server's id. */
export type ConnectionRow = {
  server_id: string;
  organization: string;
  /** Their full names in small letters; nothing for all of the organization. */
  chosen?: string[];
  generation: string;
  installation_id: number;
  verified_at: number;
  /** Those of projects that weren't there any more when somebody looked. */
  gone: string[];
};

export type ProjectRepositories = {
  linked?: Omit<ProjectRepository, 'current'>;
  /** Further ones, by their full names. */
  others: string[];
};

/** A pull request: one branch that is to be merged into another. */
export type PullRow = {
  /** "owner/name" */
  repo: string;
  number: number;
  branch: string;
  into: string;
  /** Its last commit, as far as known. */
  head: string;
  /** Where its branch has left the other one. */
  fork: string;
  /** The other branch's commit when it was found merged: from then on nothing changes. */
  merged_at?: string;
  /** The commit whose checks fail, and when that was first seen. */
  failed?: { head: string; at: number } | undefined;
};

/** A bot's copy of a repository. */
export type CheckoutRow = {
  bot_id: string;
  repo: string;
  /** The commit that it was made from. */
  commit: string;
  branch?: string;
  pull_id?: string;
};

export const githubTables = () => ({
  githubConnections: new Table<ConnectionRow>(),
  /** By organization: whoever connected it first lets others. */
  githubOwners: new Table<{ by_id: string }>(),
  projectRepositories: new Table<ProjectRepositories>(),
  /** By the link to them. */
  pulls: new Table<PullRow>(),
  /** "<bot>/<repository>" */
  checkouts: new Table<CheckoutRow>(),
});
