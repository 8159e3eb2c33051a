import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { environmentChange, newSecret } from '#backend/procedures/environments.ts';
import { fileName, id, nothing, placeName } from '#backend/procedures/inputs.ts';
import type { ProjectUsage } from '#backend/records/billing.ts';
import {
  type AttentionItem,
  type AttentionSource,
  type CardGroup,
  type LibraryFile,
  MAX_TICKET_DETAIL,
  MAX_TICKET_TITLE,
  type OpenedLibraryFile,
  type Project,
  type ProjectRecord,
  TICKET_STATUSES,
} from '#backend/records/project.ts';

const ofGroup = { groupId: id };
const ofFile = z.object({ ...ofGroup, fileId: id });
const version = z.int().min(0);
const model = z.string().max(200).nullable().optional();
const effort = z.enum(['low', 'medium', 'high']).nullable().optional();
const memoryName = z.string().trim().min(1).max(60);
const ofAttention = z.object({ subject: id, generation: z.number() });

const choices = <Choice extends z.ZodType>(choice: Choice) =>
  z.object({ coordinator: choice.nullable(), threads: choice.nullable() });

/** What whoever makes a project wants of all of theirs. */
const projectDefaults = choices(z.string().max(200)).extend({
  effort: choices(z.enum(['low', 'medium', 'high'])),
  alwaysPr: z.boolean(),
});

export const projects = {
  /** Everything the person is addressed as when a project waits for somebody. */
  audiences: procedure(nothing).answers<string[]>(),

  /** Makes a channel that is a project from the start. */
  create: procedure(
    z.object({
      serverId: id,
      name: placeName,
      purpose: z.string().trim().min(1).max(1_000),
      /** The chat that it starts from. Its coordinator reads it first. */
      from: z
        .object({ name: z.string().max(300), channelId: id, link: z.string().max(500) })
        .optional(),
      defaults: projectDefaults.optional(),
    }),
  ).answers<{ groupId: string }>(),

  /** Null for a group that isn't a project yet. */
  get: procedure(z.object(ofGroup)).answers<Project | null>(),

  /** Makes a group a project, or switches the work features of an older one on. */
  initialize: procedure(
    z.object({ ...ofGroup, purpose: z.string().trim().min(1).max(1_000) }),
  ).answers<void>(),

  /**
   * Makes a ticket under a free key, with version 0, or changes the one that has it.
   *
   * Refused with KEY_TAKEN where a new ticket meets another record, and with RECORD_CHANGED where the
   * ticket has a newer version.
   */
  save: procedure(
    z.object({
      ...ofGroup,
      recordKey: z.string().min(1).max(100),
      version,
      title: z.string().trim().min(1).max(MAX_TICKET_TITLE),
      detail: z.string().max(MAX_TICKET_DETAIL),
      status: z.enum(TICKET_STATUSES),
      /** Null takes it off whoever has it; without this, it stays with them. */
      owner: id.nullish(),
      /** The chat message that a new ticket is made from. */
      messageId: id.optional(),
    }),
  ).answers<ProjectRecord>(),

  setGoal: procedure(
    z.object({ ...ofGroup, purpose: z.string().trim().min(1).max(1_000) }),
  ).answers<void>(),

  /** Refused with CONTEXT_CHANGED where they were changed since that epoch. */
  context: procedure(
    z.object({
      ...ofGroup,
      instructions: z.string().trim().max(16_000),
      expectedEpoch: z.number(),
    }),
  ).answers<void>(),

  /** Null leaves the choice to the routing, and the effort to the model. */
  setModels: procedure(
    z.object({
      ...ofGroup,
      coordinator: model,
      threads: model,
      effort: z.object({ coordinator: effort, threads: effort }).optional(),
    }),
  ).answers<void>(),

  setAlwaysPr: procedure(z.object({ ...ofGroup, on: z.boolean() })).answers<void>(),

  setEnvironment: procedure(z.object({ ...ofGroup, ...environmentChange })).answers<void>(),
  addSecret: procedure(z.object({ ...ofGroup, ...newSecret })).answers<void>(),
  removeSecret: procedure(z.object({ ...ofGroup, id })).answers<void>(),

  answer: procedure(
    z.object({ ...ofGroup, recordId: id, text: z.string().regex(/\S/).max(8_000), version }),
  ).answers<void>(),

  /** Starts threads that the coordinator suggests, or dismisses them. */
  suggestions: procedure(
    z.object({ ...ofGroup, ids: z.array(id).min(1).max(100), start: z.boolean() }),
  ).answers<void>(),

  stopListening: procedure(z.object({ ...ofGroup, id })).answers<void>(),

  /** Refused with MEMORY_CHANGED where the file isn't as it was at that time. */
  memory: procedure(
    z.discriminatedUnion('operation', [
      z.object({
        ...ofGroup,
        operation: z.literal('write'),
        name: memoryName,
        description: z.string().trim().min(1).max(200),
        text: z.string().trim().min(1).max(8_000),
        create: z.literal(true).optional(),
        /** What it was called. */
        from: memoryName.optional(),
        at: z.number().optional(),
      }),
      z.object({
        ...ofGroup,
        operation: z.literal('delete'),
        name: memoryName,
        at: z.number(),
      }),
    ]),
  ).answers<void>(),

  /** Takes a repository from the project, also the one that it is linked with. */
  repos: procedure(z.object({ ...ofGroup, remove: z.string().min(1).max(201) })).answers<void>(),

  /** Looks at a pull request anew. Its record has a higher version afterwards, whatever was seen. */
  refreshPullRequestActivity: procedure(
    z.object({ ...ofGroup, recordId: id, expectedVersion: version }),
  ).answers<void>(),

  /** The cards of all projects of a server that the person sees, and those of none. */
  board: procedure(z.object({ serverId: id })).answers<CardGroup[]>(),

  /** Puts a thread on a ticket; null takes it off. */
  threadCard: procedure(
    z.object({ ...ofGroup, threadId: id, recordId: id.nullable() }),
  ).answers<void>(),

  /** Where the server's cards without a project are, which is made with the first of them. */
  serverCards: procedure(z.object({ serverId: id })).answers<{ groupId: string }>(),

  usage: procedure(z.object(ofGroup)).answers<ProjectUsage>(),

  files: procedure(
    z.object({
      ...ofGroup,
      sort: z.enum(['newest', 'name', 'size']).optional(),
      limit: z.int().min(1).max(10_000),
      offset: z.int().min(0).optional(),
      search: z.string().max(200).optional(),
      source: z.enum(['person', 'bot']).optional(),
    }),
  ).answers<{ files: LibraryFile[]; more: boolean }>(),

  /** Null once it is gone. */
  file: procedure(ofFile).answers<OpenedLibraryFile | null>(),
  fileRename: procedure(ofFile.extend({ name: fileName })).answers<void>(),
  fileRemove: procedure(ofFile).answers<void>(),
  fileRestore: procedure(ofFile).answers<void>(),

  /** What waits for the person, the newest first. */
  attention: procedure(
    z.object({ limit: z.int().min(1).max(1_000), before: z.number().optional() }),
  ).answers<{ items: AttentionItem[]; more: boolean }>(),

  /** Null where that isn't how it stands any more. */
  attentionOpen: procedure(ofAttention).answers<AttentionSource | null>(),
  attentionSeen: procedure(ofAttention).answers<void>(),
};
