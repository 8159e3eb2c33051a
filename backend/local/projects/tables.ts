import { Table, VitalTable } from '#backend/local/storage/table.ts';
import type { ProjectModels, ProjectRecord, TagCatalog } from '#backend/records/project.ts';

/** What makes a channel a project. It goes by the channel's id. */
export type ProjectRow = {
  id: string;
  by_id: string;
  purpose: string;
  /** How its bots work, by whoever wrote it last. */
  instructions?: { text: string; by_id: string; at: number };
  /** Grows with each change of what its bots go by. */
  epoch?: number;
  models?: ProjectModels;
  /** Its bots open pull requests without asking. */
  always_pr?: boolean;
  coordinator_id: string;
  /** The bots rest. */
  paused: boolean;
  /** They rest since it was archived, and go on once it is brought back. */
  rests?: boolean;
  /** Since then nobody has answered what people write to its bots. They do once they go on. */
  missed_since?: number | undefined;
  tags: TagCatalog;
  listening: { id: string; channel_id: string }[];
  /** The coordinator's next turn, and on whose word. */
  turn?: { asker_id: string; text: string } | undefined;
  /** Who wants the coordinator to begin its last turn anew. */
  restart_by?: string | undefined;
  /** How many tickets it has had: the next one gets the next number. */
  numbered: number;
};

export type WorkRecord = ProjectRecord & {
  group_id: string;
  /** The step of a ticket that a question is about: it is done once somebody has answered. */
  step?: string | undefined;
};

/**
 * The work on a ticket, and where it stands. The clock has its bot take each next step.
 *
 * While the ticket is done, or with somebody else, nothing of this changes: whoever takes that back finds
 * the work as it was.
 */
export type WorkerRow = {
  bot_id: string;
  group_id: string;
  thread_id: string;
  ticket_id: string;
  /** The bot that the ticket was given to: this one, or the one that it helps. */
  leader_id: string;
  /** On whose word, and whose key, it works. */
  asker_id: string;
  /** How many bots have handed this on; older records don't tell. */
  hops?: number;
  /** The steps of the ticket that are done, besides those that were answered. */
  done: string[];
  /** The one that it is at, during its turn. */
  step?: string | undefined;
  /** There is more to do, as soon as nothing stands against it. */
  wants: boolean;
  due_at: number;
  /** Once its turn has ended, there is still more. */
  goes_on?: boolean;
  /** Its last turn went wrong. */
  failed?: boolean;
};

/** What somebody changed of a file in the library. The file itself belongs to its message. */
type FiledRow = { group_id: string; name?: string; removed?: boolean };

/** What a project's bots remember between threads. */
export type MemoryRow = {
  id: string;
  group_id: string;
  name: string;
  description: string;
  text: string;
  by_id: string;
  at: number;
};

export const projectTables = () => ({
  projects: new VitalTable<ProjectRow>(),
  work: new Table<WorkRecord>(),
  /** By bot. */
  workers: new Table<WorkerRow>(),
  projectMemory: new Table<MemoryRow>(),
  /** "<message>:<place of the file>" */
  filed: new Table<FiledRow>(),
  /** "<person>/<subject>", with the generation that they have seen. */
  attended: new Table<{ generation: number }>(),
});
