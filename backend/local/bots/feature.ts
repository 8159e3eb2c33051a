/*
 * Wires bots into the backend. Seeding stores the tool list, and start subscribes to posted,
 * removed and replied events, sets four recurring looks on the clock and hands back the
 * procedures. One pip, made in start, is shared by listeners, looks and those procedures that need
 * it, so they all work with the same state until close.
 */
import { debug } from '#backend/local/bots/activity.ts';
import { listTools } from '#backend/local/bots/first-tools.ts';
import { greetNewcomer } from '#backend/local/bots/jobs/greet-newcomer.ts';
import { modelProcedures } from '#backend/local/bots/models/procedures.ts';
import { createPip } from '#backend/local/bots/pip.ts';
import { botProcedures } from '#backend/local/bots/procedures.ts';
import { dropOldDownloads } from '#backend/local/bots/profile/downloads.ts';
import { profileProcedures } from '#backend/local/bots/profile/procedures.ts';
import { dropKept, endQuickBots, removeBotsIn } from '#backend/local/bots/remove-bots.ts';
import { runRoutines } from '#backend/local/bots/run-routines.ts';
import { dropSetupsFor, setupProcedures } from '#backend/local/bots/setup/procedures.ts';
import { sharingProcedures } from '#backend/local/bots/sharing/procedures.ts';
import { bringBack } from '#backend/local/bots/talking/bring-back.ts';
import { talkProcedures } from '#backend/local/bots/talking/procedures.ts';
import { hearWorker, listenFor, workOnTickets } from '#backend/local/projects/work-on-tickets.ts';
import { runSchedules } from '#backend/local/schedules/run-schedules.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

export const bots: Feature = {
  seed: (backend, save) => save(() => listTools(backend)),
  start(backend) {
    const pip = createPip(backend);
    // Whoever asks is answered, or told that nothing came of it, also if the program ends right then.
    backend.events.posted.listen((message) => backend.records.savedWith(() => pip.hear(message)));
    backend.events.posted.listen(({ channel_id }) => bringBack(backend, channel_id));
    // The same id goes to all four calls in this order, and pip.leave comes after the other three
    // have returned.
    backend.events.removed.listen((id) => {
      removeBotsIn(backend, id);
      dropKept(backend, id);
      dropSetupsFor(backend, id);
      pip.leave(id);
    });
    // Runs once at each start, not on the clock like the looks below.
    dropOldDownloads(backend);
    backend.events.replied.listen((reply) => hearWorker(backend, reply));
    backend.events.posted.listen((message) =>
      backend.records.savedWith(() => listenFor(backend, pip, message)),
    );
    backend.events.posted.listen((message) =>
      backend.records.savedWith(() => greetNewcomer(backend, pip, message)),
    );
    // One that fails holds up none of the others.
    const releases = [endQuickBots, runRoutines, workOnTickets, runSchedules].map((look) =>
      backend.clock.watch(() => look(backend, pip)),
    );
    // The groups are spread into one object, so a procedure name that two groups share would
    // silently be the one of the later group.
    return {
      procedures: {
        debug,
        bots: {
          ...botProcedures(pip),
          ...modelProcedures,
          ...talkProcedures(pip),
          ...sharingProcedures,
          ...profileProcedures,
          ...setupProcedures,
        },
      },
      ready: pip.beginAnew,
      // The looks are released first, so that the clock starts none of them with a pip that is
      // already closed.
      close() {
        for (const release of releases) release();
        pip.close();
      },
    };
  },
};
