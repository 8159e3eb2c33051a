/**
 * The sync socket at `/sync`: JSON frames that carry changed records, fired topics and answers.
 *
 * Groups that records belong to: "channel:<id>" for an open channel, thread or conversation,
 * "user:<profile id>", "room:<server id>" and "room:dm:<conversation id>".
 *
 * The backend counts every change in one sequence, which begins again with a new epoch whenever it
 * can't go on from the old one. What a person may not see is left out of the answers.
 */
import { z } from 'zod';
import type { MessageRecord } from '#backend/records/message.ts';
import type { Typer } from '#backend/records/typer.ts';
import { readJson } from '#realtime/read-json.ts';

/** The close code for whoever is signed in no longer: whatever they asked would be refused. */
export const SIGNED_OUT = 4401;

/** The channel, thread or conversation whose group this is. */
export const channelOf = (group: string): string | undefined => /^channel:(.*)$/s.exec(group)?.[1];

const texts = z.array(z.string());

/** What the page sends. */
export const syncRequest = z.discriminatedUnion('type', [
  /**
   * Answered by "watching", also when there are no groups: then it only asks for a sign of life.
   * With `after`, the changes of these groups since that number are wanted too. Groups add up: a
   * later watch doesn't end an earlier one.
   */
  z.object({
    type: z.literal('watch'),
    groups: texts,
    id: z.number(),
    after: z.number().optional(),
  }),
  z.object({ type: z.literal('unwatch'), groups: texts }),
  /** Answered by "listening". */
  z.object({ type: z.literal('listen'), topics: texts, id: z.number() }),
  z.object({ type: z.literal('unlisten'), topics: texts }),
  /** Answered by "result", at once and again whenever one of the topics fires. */
  z.object({
    type: z.literal('query'),
    id: z.string(),
    name: z.string(),
    /** Null for a procedure that is called without input. */
    input: z.unknown(),
    topics: texts,
  }),
  z.object({ type: z.literal('unquery'), ids: texts }),
]);
export type SyncRequest = z.infer<typeof syncRequest>;

type Changed<Table extends string, Doc> = {
  table: Table;
  group: string;
  id: string;
  /** The record as it now is; absent when it was removed. */
  doc?: Doc;
};

/** One changed record. */
export type SyncChange =
  | Changed<'messages', MessageRecord>
  | Changed<'typing', Typer>
  /** These only tell that what is unread may have changed. */
  | Changed<'channels' | 'threads' | 'dms' | 'reads', unknown>;

/** By hand, and only what matters: thousands may arrive at once. */
function isChange(change: Partial<SyncChange> | null): change is SyncChange {
  if (typeof change?.group !== 'string' || typeof change.id !== 'string') return false;
  switch (change.table) {
    case 'messages': {
      const { doc } = change;
      const whole = typeof doc?.created_at === 'number' && typeof doc.kind === 'string';
      return doc === undefined || (whole && typeof doc.id === 'string');
    }
    case 'typing':
      return change.doc === undefined || typeof change.doc?.id === 'string';
    case 'channels':
    case 'threads':
    case 'dms':
    case 'reads':
      return true;
    default:
      return false;
  }
}

/** Leaves out records that this page has no use for. */
const changes = z
  .custom<(SyncChange | null)[]>(Array.isArray)
  .transform((list) => list.filter(isChange));

const syncFrame = z.union([
  z.discriminatedUnion('type', [
    /** These groups are watched from here on, after the given changes. */
    z.object({
      type: z.literal('watching'),
      groups: texts,
      epoch: z.string().optional(),
      seq: z.number(),
      /** Too much has changed since `after`: everything has to be read anew. */
      more: z.boolean().optional(),
      changes,
    }),
    z.object({ type: z.literal('changes'), seq: z.number(), changes }),
    /** These topics are heard from here on. */
    z.object({ type: z.literal('listening'), topics: texts }),
    /** These topics fired. */
    z.object({ type: z.literal('topics'), topics: texts }),
    /** These topics are no longer heard. */
    z.object({ type: z.literal('unheard'), topics: texts }),
    /**
     * The answer to a query, as `createSentAnswers` shortens it; without `value` it can't be sent any more.
     */
    z.object({ type: z.literal('result'), id: z.string(), value: z.unknown().optional() }),
  ]),
  /** The person may no longer see these groups. */
  z.object({ type: z.string().transform(() => 'removed' as const), removed: texts }),
]);
/** What the backend sends, as the page reads it. */
export type SyncFrame = z.output<typeof syncFrame>;

export const readSyncFrame = (text: string): SyncFrame | undefined => readJson(syncFrame, text);
