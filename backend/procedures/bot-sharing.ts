import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { SharedBot } from '#backend/records/bot.ts';
import { EMAIL } from '#common/limits.ts';

const link = z.object({ code: id });

/** Handing copies of bots to others. */
export const botSharing = {
  /** Makes the link to a bot as it is now. */
  share: procedure(z.object({ key: id })).answers<{ code: string }>(),

  /** What a link hands out; null when it doesn't work any more. */
  template: procedure(link).answers<SharedBot | null>(),

  /** Gives the person a copy of their own, which does its daily work at their time. */
  add: procedure(z.object({ code: id, timeZone: z.string().max(100) })).answers<{
    dmId: string;
    environmentId?: string;
  }>(),

  /** Mails the link. */
  invite: procedure(
    z.object({ code: id, emails: z.array(z.string().regex(EMAIL).max(320)).min(1).max(10) }),
  ).answers<{
    sent: number;
    /** Those who have it already, or can't be reached. */
    skipped: number;
  }>(),
};
