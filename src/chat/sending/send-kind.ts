import { BOT_COMMAND, BRIEF_COMMAND, CATCH_UP_COMMAND } from '#common/limits.ts';

/** "/github:issues open": a command that goes to the bots like any message. */
const CONNECTOR_COMMAND = /^\s*\/[a-z0-9-]+:[a-z0-9-]+(?!\S)/;

/** Whether a text is a message rather than a command. */
export const isPlain = (text: string) => !/^\s*\//.test(text) || CONNECTOR_COMMAND.test(text);

/**
 * How a text reaches the backend: `plain` through the send queue, the others at once while the
 * composer waits. Whatever has files is a message, however it begins.
 */
export function sendKind(text: string, files: number) {
  if (files) return 'message';
  if (isPlain(text)) return 'plain';
  if (CATCH_UP_COMMAND.test(text)) return 'catch-up';
  if (BRIEF_COMMAND.test(text)) return 'brief';
  return BOT_COMMAND.test(text) ? 'bot' : 'message';
}
