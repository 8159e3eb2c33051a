import { changeProject } from '#backend/local/projects/procedures.ts';
import { requireWorkRunner } from '#backend/local/projects/rights.ts';
import { tellChannels } from '#backend/local/servers/channels.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const groupProcedures: Router<'groups'> = {
  setPaused({ groupId, paused }, call) {
    requireWorkRunner(call, groupId);
    changeProject(call, groupId, { paused, rests: false });
  },

  /** The bots of an archived project rest, and go on once it is brought back. */
  setArchived({ groupId, archived }, call) {
    const { paused, rests } = requireWorkRunner(call, groupId);
    const { tables } = call;
    if (!!tables.channels.get(groupId)?.bot_archived === archived) return;
    const { server_id } = tables.channels.patch(groupId, { bot_archived: archived });
    const next = archived ? { paused: true, rests: !paused } : { paused: paused && !rests };
    changeProject(call, groupId, { rests: false, ...next });
    tellChannels(call, server_id);
  },

  restartCoordinator({ groupId }, call) {
    requireWorkRunner(call, groupId);
    changeProject(call, groupId, { turn: { asker_id: call.me._id } });
  },
};
