/*
 * Lets people pause, archive and restart the bots of a group. Pausing and archiving meet in one
 * helper, which writes the flags paused and rests through changeProject. There, rests marks a
 * pause that came from archiving and not from a person.
 */
import { changeProject } from '#backend/local/projects/procedures.ts';
import { mayRunWork, requireGroup, requireWorkRunner } from '#backend/local/projects/rights.ts';
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import { tellChannels } from '#backend/local/servers/channels.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const groupProcedures: Router<'groups'> = {
  setPaused({ groupId, paused }, call) {
    setRest(call, requireWorkRunner(call, groupId), { paused, rests: false });
  },

  /** The bots of an archived project rest, and go on once it is brought back. */
  setArchived({ groupId, archived }, call) {
    const { tables, me } = call;
    const { bot_archived = false } = requireGroup(call, groupId);
    if (!mayRunWork(tables, me._id, groupId)) throw forbidden();
    if (bot_archived === archived) return;
    const { server_id } = tables.channels.patch(groupId, { bot_archived: archived });
    const project = tables.projects.get(groupId);
    // Where nothing was begun yet, nobody is at work.
    if (project) {
      const { paused, rests } = project;
      // A running project is archived as paused and rests both true, and brought back as paused
      // false. One that was paused by hand is archived with rests false, so it is still paused
      // when it comes back.
      const next = archived ? { paused: true, rests: !paused } : { paused: paused && !rests };
      setRest(call, project, { rests: false, ...next });
    }
    tellChannels(call, server_id);
  },

  restartCoordinator({ groupId }, call) {
    requireWorkRunner(call, groupId);
    changeProject(call, groupId, { restart_by: call.me._id });
  },
};

function setRest(
  call: Call,
  { id, missed_since = call.now() }: ProjectRow,
  next: Pick<ProjectRow, 'paused' | 'rests'>,
) {
  // missed_since is written only with a pause, and a value that the row has already is kept over
  // the present time.
  changeProject(call, id, { ...next, ...(next.paused && { missed_since }) });
}
