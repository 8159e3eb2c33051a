import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { GroupSchedules, ScheduledReply } from '#backend/records/schedule.ts';

/** The bots of a project as a whole. */
export const groups = {
  setPaused: procedure(z.object({ groupId: id, paused: z.boolean() })).answers<void>(),
  setArchived: procedure(z.object({ groupId: id, archived: z.boolean() })).answers<void>(),
  restartCoordinator: procedure(z.object({ groupId: id })).answers<void>(),

  schedules: procedure(z.object({ groupId: id })).answers<GroupSchedules>(),

  /** Has a bot asked at that time, once or each day. The same key again makes no second request. */
  schedule: procedure(
    z.object({
      groupId: id,
      botId: id,
      text: z.string().max(16_000),
      localDateTime: z.string().max(40),
      timeZone: z.string().max(100),
      expectedEpoch: z.number(),
      requestKey: id,
      daily: z.boolean().optional(),
    }),
  ).answers<void>(),

  /** Tells whether it was still to come. */
  cancelScheduled: procedure(z.object({ groupId: id, id })).answers<'canceled' | 'left'>(),

  /** Null where that isn't how it stands any more. */
  scheduleReply: procedure(
    z.object({ groupId: id, id, replyId: id, occurrenceAt: z.number() }),
  ).answers<ScheduledReply | null>(),
};
