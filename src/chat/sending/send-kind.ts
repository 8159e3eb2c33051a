import { isConnectorCommand } from '#common/connector-command.ts';
import { BOT_COMMAND, BRIEF_COMMAND, CATCH_UP_COMMAND } from '#common/limits.ts';

/** Whether a text is a message rather than a command. What asks for a connector goes to the bots. */
export const isPlain = (text: string) => !/^\s*\//.test(text) || isConnectorCommand(text);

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
