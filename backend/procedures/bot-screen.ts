import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { ScreenLoan, ScreenReply } from '#backend/records/screen-call.ts';
import { MAX_SCREEN_ANSWER } from '#backend/records/screen-call.ts';

const call = { messageId: id, id };

/** How bots use people's screens. */
export const botScreen = {
  /** Lets a bot use the person's screen for half an hour, or takes it back. */
  lendScreen: procedure(z.object({ key: id, on: z.boolean() })).answers<void>(),
  lentScreens: procedure(nothing).answers<ScreenLoan[]>(),

  /** The living replies that wait for this person's screen. */
  screenCalls: procedure(nothing).answers<ScreenReply[]>(),
  /** Whether this window may run the call. It asks again every while, for as long as it does. */
  takeScreenCall: procedure(z.object({ ...call, window: id })).answers<boolean>(),
  /** Answers a call. Failures aren't cut, so there is some room. */
  screen: procedure(
    z.object({ ...call, output: z.string().max(2 * MAX_SCREEN_ANSWER) }),
  ).answers<void>(),

  /** What the person picked on a screen that they lend, for the bots of the channel they are in. */
  screenChanged: procedure(
    z.object({
      channelId: id,
      changes: z
        .array(
          z.object({
            label: z.string().max(500),
            key: z.string().max(100),
            value: z.unknown(),
            previous: z.unknown(),
          }),
        )
        .min(1)
        .max(10),
    }),
  ).answers<void>(),
};
