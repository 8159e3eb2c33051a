/** What bots do in the program for people: nothing without a yes, and with the rights of who gave it. */
import { logAct } from '#backend/local/audit/log-act.ts';
import { settle, wish } from '#backend/local/minds/deeds.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { botMay } from '#backend/local/shared/rights.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';

export const appDoTool = {
  app_do: botTool({
    text: 'Does something in Plenora for somebody, who is asked first. "messages.send" writes in their name: where you answer, in a channel, or in a conversation that "dms.open" has given the id of. "messages.edit" changes a message of their own.',
    input: wish,
    arg: ({ action, name = '' }) => `${action} ${name}`.trim(),
    asks(asked, at) {
      const { what, permission } = settle(asked, at);
      requireBot(at, permission);
      return { what };
    },
    run(asked, at) {
      const { backend, bot, by: me } = at;
      if (!me) throw forbidden();
      const { input, log, done } = settle(asked, at);
      const answer = backend.records.together(() => {
        if (log) logAct({ ...backend, me, bot }, bot.room, log);
        return backend.run(me, asked.action, input, bot);
      });
      return done?.(answer) ?? 'Done';
    },
  }),
};

/** Nobody is asked for what the bot may not do anyway. */
function requireBot({ backend: { tables }, bot }: ToolCall, permission?: PermissionName) {
  if (!permission || botMay(tables, bot, permission)) return;
  throw forbidden("You may not do that here. Who runs the server can let you, on the bot's page.");
}
