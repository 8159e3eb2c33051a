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
  /** Somebody has deleted its branch. */
  is_closed?: boolean;
  /** The commit whose checks fail, and when that was first seen. */
  failed?: { head: string; at: number } | undefined;
};

/**
 * A bot's copy of a repository, as two commits that only its own folder has. A reply that is taken back
 * puts back the row.
 */
export type CopyRow = {
  bot_id: string;
  /** Who doesn't read there knows nothing of what was changed. */
  place_id: string;
  repo: string;
  /** What its changes are counted from: others have this commit, too. */
  base: string;
  /** All files as they are now. */
  files: string;
  /** What others have merged meanwhile, and the bot has taken into its copy. */
  merges?: string;
  /** Files in which somebody else has changed the same lines, until the bot has mended them. */
  clashes?: string[];
  /** What was on its way to a branch, and the files that it came of: it may have arrived or not. */
  sent?: { commit: string; files: string };
};

/** What a reply has put on a branch, by its commit. */
export type PushRow = {
  bot_id: string;
  repo: string;
  branch: string;
  commit: string;
  parents: string[];
  message: string;
  /** The branch began with it. */
  isFirst: boolean;
  /** Who agreed to it, where somebody was asked. */
  by_id?: string | undefined;
};

/** A copy as it once was: its files stand among the bot's own. */
export type OldCheckout = { bot_id: string; repo: string; commit: string; branch?: string };

/** What a ticket's changes stand on, whoever works on it. */
export type BotBranch = { repo: string; name: string };

export const githubTables = () => ({
  githubConnections: new Table<ConnectionRow>(),
  /** By organization: whoever connected it first lets others. */
  githubOwners: new Table<{ by_id: string }>(),
  projectRepositories: new Table<ProjectRepositories>(),
  /** By the link to them. */
  pulls: new Table<PullRow>(),
  /** "<bot>/<place>/<repository>" */
  copies: new Table<CopyRow>(),
  /** "<bot>/<repository>" */
  checkouts: new Table<OldCheckout>(),
  pushes: new Table<PushRow>(),
  /** "<ticket, or the bot without one>/<repository>" */
  botBranches: new Table<BotBranch>(),
});
