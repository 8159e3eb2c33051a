/*
 * Declares the input checks and answer types for a channel's pins; pinning and unpinning answer
 * nothing, so the new state comes from `list`.
 */
import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { MessageRecord } from '#backend/records/message.ts';

export const pins = {
  list: procedure(z.object({ channelId: id })).answers<{
    messages: MessageRecord[];
    /** The person may pin and unpin there. */
    canPin: boolean;
  }>(),

  pin: procedure(z.object({ id })).answers<void>(),
  unpin: procedure(z.object({ id })).answers<void>(),
};
