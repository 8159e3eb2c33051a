import { procedure } from '#backend/procedures/declare.ts';
import { nothing } from '#backend/procedures/inputs.ts';
import type { MentionRecord } from '#backend/records/found-message.ts';

export const inbox = {
  /** The newest messages that speak to the person, wherever they are. */
  mentionsOfMe: procedure(nothing).answers<MentionRecord[]>(),
};
