import type { GithubOrg } from '#backend/records/github.ts';
import type { Release } from '#common/releases.ts';

/** A repository as the list of what a server reaches has it. */
export type RepositoryRow = {
  id: number;
  /** "owner/name" */
  fullName: string;
  private: boolean;
  /** Where it stood in the list; whoever chooses it says so. */
  page: number;
};

/** Replaced as a whole with each change. */
export type ProjectGithubState = {
  phase: 'loading' | 'forbidden' | 'disconnected' | 'waiting' | 'ready' | 'error';
  repositories: readonly RepositoryRow[];
  /** What to say in the phase "error". */
  error: string;
  organization?: string | undefined;
  /** Another one once the connection has changed. */
  generation?: string | undefined;
  details?: GithubOrg | undefined;
  /** Where the organization decides what is reached. */
  managementURL?: string | undefined;
  /** Where the person is to go on, while that is waited for. */
  continueURL?: string | undefined;
};

/** A server's connection with GitHub, as every view of it watches it. */
export type ProjectGithub = {
  getSnapshot(): ProjectGithubState;
  subscribe(notify: () => void): Release;
  /** Never fails: the state tells. */
  refresh(): Promise<void>;
  /** Answers with the page to open in the browser. */
  connect(): Promise<string>;
  verify?(): Promise<void>;
  disconnect?(): Promise<void>;
  /** Only projects have it: a server is connected nowhere but in its settings. */
  serverSettings?(): void;
};
