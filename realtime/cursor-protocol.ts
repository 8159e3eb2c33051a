/**
 * The presence socket at `/presence/<surface>`: the pointers of the people who look at one surface,
 * "board:<server id>" or "channel:<id>".
 *
 * Positions are fractions of the pane, from 0 to 1.
 */
import { z } from 'zod';

const fraction = z.number().min(0).max(1);

/** What a page sends of its own. The backend passes it on to the others, with who it is. */
export const cursorReport = z.discriminatedUnion('type', [
  z.object({ type: z.literal('presence.cursor'), x: fraction, y: fraction }),
  z.object({ type: z.literal('presence.away') }),
  /** The cursor of a bot that works in this person's page; shown under "<person id>:bot". */
  z.object({ type: z.literal('presence.bot'), name: z.string(), x: fraction, y: fraction }),
]);
export type CursorReport = z.infer<typeof cursorReport>;

/** What a page is told of the others. */
export const cursorNews = z.discriminatedUnion('type', [
  z.object({
    type: z.literal('presence.cursor'),
    id: z.string(),
    name: z.string(),
    x: z.number(),
    y: z.number(),
    bot: z.boolean().optional(),
  }),
  /** A bot works at a message or card, "message:<id>" or "card:<id>", for the next `ttl` ms. */
  z.object({
    type: z.literal('presence.anchor'),
    id: z.string(),
    name: z.string(),
    target: z.string(),
    ttl: z.number(),
  }),
  z.object({ type: z.literal('presence.away'), id: z.string() }),
]);
export type CursorNews = z.infer<typeof cursorNews>;

/** Nothing when it has failed too often: pointers aren't worth more. */
export const cursorRetryMs = (failures: number): number | undefined =>
  [1000, 2000, 5000, 15_000, 30_000][failures - 1];
