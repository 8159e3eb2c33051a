/** A bot project, its work items, and what lists of several projects show of them. */
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import type { Environment, EnvironmentRef, NetworkSecret } from '#backend/records/environment.ts';
import type { MessageFile } from '#backend/records/message.ts';
import type { PullActivity, PullSnapshotState } from '#backend/records/pull-request.ts';

/** What the lists of a project are made of. Its page and the server's cards have it in common. */
export type ProjectWork = {
  team: ProjectBot[];
  threads: ProjectThread[];
  records: ProjectRecord[];
  /** The bots of the whole project rest. */
  paused: boolean;
};

export type Project = ProjectWork & {
  /** Tickets, files and all that goes with them are switched on. */
  initialized: boolean;
  /** The asking person may act on the work: answer, start threads, make and change tickets. */
  canEdit: boolean;
  /** They may rename the project, and link a repository. */
  canManage: boolean;
  /** With `canEdit`, they may pause the bots, restart the coordinator and archive the project. */
  canRunWork: boolean;
  purpose: string;
  instructions: string;
  instructionsBy?: { name: string; at: number };
  /** Sent back with new instructions, so that none replace those of somebody else. */
  epoch: number;
  /** One of the team. */
  coordinatorId: string;
  tagCatalog?: TagCatalog;
  repository?: ProjectRepository;
  /** All that the bots may use, as "owner/name". */
  repos: string[];
  /** The one that the server gives to each project. */
  serverRepo?: string;
  /** Bots always open pull requests. */
  alwaysPr: boolean;
  /** What the asking person may change of it. */
  access: Record<'environment' | 'secrets' | 'connectors' | 'repos', boolean>;
  environment?: Environment;
  /** Without one, it runs with a setup of its own. */
  environmentRef?: EnvironmentRef;
  secrets: NetworkSecret[];
  models: ProjectModels;
  memoryFiles: MemoryFile[];
  serverId: string;
  /** Further channels whose new messages give the coordinator a turn. */
  listening: ListenedChannel[];
};

export type Effort = 'low' | 'medium' | 'high';

/** What its bots think with. Null leaves the choice to the routing, and the effort to the model. */
export type ProjectModels = {
  coordinator: string | null;
  threads: string | null;
  effort: { coordinator: Effort | null; threads: Effort | null };
};

export type ProjectBot = {
  id: string;
  name: string;
  status: 'working' | 'waiting' | 'done' | 'error' | 'idle' | 'paused';
  task: string;
  /** What it does right now. */
  doing: string;
  /** Its first line may name the thread that it was started for. */
  role: string;
  steps?: PlanStep[];
  /** The project's thread that it works in; several may share one. */
  threadId?: string;
  /** A bot without it has no chat to open. */
  threadUrl?: string;
  /** Where its chat is, if that is no thread. */
  channelId?: string;
  chatName?: string;
  /** The bot that started it, as its teammate. */
  leaderId?: string;
  lastAt?: number;
  lastSaid: string;
  /** The name of whoever it works for. */
  askedBy?: string;
  canEditModel: boolean;
  model?: string;
};

export type PlanStep = Extract<ReplyPart, { type: 'plan' }>['steps'][number];

export type ProjectThread = {
  id: string;
  name: string;
  url: string;
  /** The project's own channel for all that belong to it. */
  parentId: string;
  archived: boolean;
  unread: boolean;
  pinned: boolean;
  /** How many files were shared in it. */
  files?: number;
  /** The ticket that it works on. */
  card?: string;
  lastAt?: number;
};

/** A ticket, or something that was asked, made or checked for one. */
export type ProjectRecord = {
  id: string;
  /** Short, and unique in the project. */
  key: string;
  /** Each change names the one it was made from. An older one is refused. */
  version: number;
  kind: 'goal' | 'decision' | 'pull_request' | 'validation' | 'outcome' | 'suggestion';
  title: string;
  detail: string;
  status: string;
  /** The bot or person that it is given to. */
  owner?: string;
  /** The bot or person that reported or asked it. */
  by: string;
  at: number;
  /** The ticket that it belongs to. */
  goalId?: string;
  /** The ticket that this one is a part of. */
  parentId?: string;
  number?: number;
  tags?: string[];
  changes?: TicketChange[];
  /** The chat message that a ticket was made from. */
  messageId?: string;
  url?: string;
  /** What the evidence was reported for. */
  revision?: string;
  evidence?: string;
  reviews: RecordReview[];
  responses: DecisionResponse[];
  choices?: string[];
  /** The place of a choice. */
  recommended?: number;
  /** What each choice leads to. */
  consequences?: string[];
  github?: PullSnapshotState;
  githubActivity?: PullActivity;
};

/** The statuses that a ticket can be given. One that it has beyond these stays as it is. */
export const TICKET_STATUSES = ['open', 'in_progress', 'blocked', 'done'] as const;

export type TicketStatus = (typeof TICKET_STATUSES)[number];

export const MAX_TICKET_TITLE = 200;
export const MAX_TICKET_DETAIL = 8_000;

export type TicketChange = {
  field: 'status' | 'owner' | 'title' | 'detail';
  /** Nothing where somebody was taken off it. */
  to?: string;
  by: string;
  at: number;
};

export type RecordReview = {
  by: string;
  /** "passed", or anything else where changes are wanted. */
  status: string;
  revision?: string;
  evidence?: string;
  at: number;
};

export type DecisionResponse = { by: string; by_name?: string; text: string; at: number };

/** Told to whoever answers a question too late. */
export function whyClosed({ responses }: Pick<ProjectRecord, 'responses'>): string {
  const last = responses.at(-1);
  return last
    ? `${last.by_name ?? 'Somebody'} has answered this already.`
    : 'Its ticket is done already.';
}

export type TagCatalog = { version: number; tags: ProjectTag[] };

export type ProjectTag = { id: string; label: string; retired: boolean };

export type ProjectRepository = {
  id: number;
  full_name: string;
  private: boolean;
  /** False once the link needs somebody's attention. */
  current: boolean;
};

export type MemoryFile = {
  name: string;
  description: string;
  text: string;
  by: string;
  at: number;
};

/** `id` is that of the listening itself, `channel` the channel's name. */
export type ListenedChannel = { id: string; channel: string };

/** One project on the server's cards, or the cards that belong to none. */
export type CardGroup = ProjectWork & {
  groupId: string;
  name: string;
  /** The app's link to its channel. */
  url: string;
  /** These cards belong to no project. */
  loose: boolean;
  /** Not everybody of the server reads it. */
  private?: boolean;
  canEdit: boolean;
};

/** A file that was shared in a project. */
export type LibraryFile = {
  fileId: string;
  name: string;
  type: string;
  threadId?: string;
  threadName?: string;
  authorName: string;
  sharedAt: number;
  groupId: string;
  /** Where it was shared: the project's own channel, or a thread of it. */
  channelId: string;
  messageId: string;
};

export type OpenedLibraryFile = LibraryFile &
  Pick<MessageFile, 'url' | 'size' | 'width' | 'height'>;

export type AttentionKind = 'question' | 'approval' | 'docs' | 'pr_failure' | 'pr_comment';

/** Something in a project that waits for the person. */
export type AttentionItem = {
  subject: string;
  /** Another one once the thing has changed. */
  generation: number;
  kind: AttentionKind;
  project: string;
  reason: string;
  at: number;
  seen: boolean;
};

/** Where that is to be found. */
export type AttentionSource = {
  kind: AttentionKind;
  /** The server. */
  room: string;
  groupId: string;
  recordId?: string;
  commentId?: string;
  messageId?: string;
  channelId?: string;
};
