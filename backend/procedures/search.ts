import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { room } from '#backend/procedures/inputs.ts';
import type { SearchResults } from '#backend/records/found-message.ts';

export const search = {
  /** `query` as it was typed, `tz` the person's own time zone. Null for a place they can't search. */
  messages: procedure(
    z.object({
      room,
      query: z.string().max(200),
      page: z.number().int().nonnegative(),
      tz: z.string().max(100),
    }),
  ).answers<SearchResults | null>(),
};
