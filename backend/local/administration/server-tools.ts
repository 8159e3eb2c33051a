/*
 * Gives bots two tools, for invite links and for channels, in the server they belong to. The bot's
 * permission is checked twice: in question, before anybody is asked to agree, and in act, right
 * before the work, since it may have been taken away in between. The work runs in a person's name,
 * with the bot passed along, so the usual procedures do the making.
 */
import { z } from 'zod';
import { logAct } from '#backend/local/audit/log-act.ts';
import { botTool, type Question, type ToolCall } from '#backend/local/bots/tool.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { botMay } from '#backend/local/shared/rights.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { placeName } from '#backend/procedures/inputs.ts';

/** What bots do for a server, if they and whoever agrees to it may. */
export const serverTools = {
  invite_create: botTool({
    text: 'Makes a link that lets people join this server. It works for a week.',
    input: z.object({
      max_uses: z.number().int().positive().max(1_000).optional(),
    }),
    asks: (_, at) => question(at, 'can_invite', { what: 'Make a link that lets people in' }),
    run({ max_uses: maxUses }, at) {
      const code = act(at, 'can_invite', (call, serverId) => {
        logAct(call, serverId, { kind: 'made_an_invite_link' });
        // Without max_uses from the bot, maxUses is undefined here. The code returned passes
        // through act and ends up in the link.
        return call.run(call.me, 'invites.create', { serverId, maxUses }, call.bot);
      });
      return `${at.backend.address()}/i/${code}`;
    },
  }),

  channel_create: botTool({
    text: 'Makes a channel in this server, for everybody in it.',
    input: z.object({
      name: placeName,
      type: z.enum(['text', 'voice', 'forum']).default('text'),
    }),
    arg: ({ name }) => name,
    asks: ({ name, type }, at) =>
      question(at, 'can_manage_channels', { what: `Make the ${type} channel "${name}"` }),
    run({ name, type }, at) {
      const id = act(at, 'can_manage_channels', (call, serverId) => {
        // The channel has to be made first, because the log entry needs its id.
        const made = call.run(call.me, 'channels.create', { serverId, name, type }, call.bot);
        logAct(call, serverId, {
          kind: 'made_a_channel',
          targetId: String(made),
          targetName: name,
        });
        return made;
      });
      return `Made: [#${name}](channel:${id})`;
    },
  }),
};

/** Nobody is asked for what the bot may not do anyway. */
function question(at: ToolCall, permission: PermissionName, asked: Question): Question {
  // Throws before the question is returned, so a bot without the permission gets the refusal at
  // once.
  requireBot(at, permission);
  return asked;
}

function requireBot({ backend: { tables }, bot }: ToolCall, permission: PermissionName) {
  if (botMay(tables, bot, permission)) return;
  throw forbidden("You may not do that here. Who runs the server can let you, on the bot's page.");
}

/** Both are saved together, what is done and what the log says of it. */
function act(
  at: ToolCall,
  permission: PermissionName,
  work: (call: Call, serverId: string) => unknown,
): unknown {
  requireBot(at, permission);
  // The person acting is the one in by, or the asker if that isn't set. Together with the backend
  // and the bot this makes up a Call, and the bot's room serves as the server's id.
  const { backend, bot, by: me = at.asker } = at;
  return backend.records.together(() => work({ ...backend, me, bot }, bot.room));
}
