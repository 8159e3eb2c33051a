/*
 * Hooks repositories and pull requests into the backend. `start` first moves old branches in one
 * batch of records, then listens for removals, and hands back the procedures, the routes and what
 * runs once the backend is ready. For a removed id, the rows go at once, while what a copy has on
 * disk goes later.
 */
import { connectRoutes } from '#backend/local/github/connect-page.ts';
import { tellConnection } from '#backend/local/github/connection.ts';
import { forgetCopy } from '#backend/local/github/copies.ts';
import { moveOldBranches } from '#backend/local/github/old-checkouts.ts';
import { githubProcedures, requireLinker } from '#backend/local/github/procedures.ts';
import { dropRepository } from '#backend/local/github/project-repositories.ts';
import { pullProcedures } from '#backend/local/github/pull-records.ts';
import { gitProblem } from '#backend/local/github/run-git.ts';
import { seedRepository } from '#backend/local/github/seed.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** Repositories and pull requests, by bare git repositories of this machine. */
export const github: Feature = {
  seed: seedRepository,
  start(backend) {
    const { tables, records, events, repositories } = backend;
    records.together(() => moveOldBranches(tables));
    events.removed.listen((id) => {
      tables.projectRepositories.delete(id);
      if (tables.githubConnections.delete(id)) tellConnection(backend, id);
      for (const table of [tables.pushes, tables.checkouts]) {
        for (const [key, { bot_id }] of table) if (bot_id === id) table.delete(key);
      }
      for (const [key, row] of tables.copies) {
        // The id may be that of a bot or of a place, and a copy goes with either.
        if (row.bot_id !== id && row.place_id !== id) continue;
        tables.copies.delete(key);
        // Deleting a folder can't be undone, so it waits until the row's end is saved. `row` is
        // handed on because the table no longer has it.
        records.onceSaved(() => {
          forgetCopy(backend, key, row).catch((failure) => console.error('[backend]', failure));
        });
      }
    });
    return {
      procedures: {
        github: githubProcedures,
        projects: {
          ...pullProcedures,
          repos({ groupId, remove }, call) {
            requireLinker(call, groupId);
            dropRepository(call, groupId, remove);
          },
        },
      },
      routes: connectRoutes,
      ready() {
        if (!repositories.isKept) return;
        gitProblem().then((problem) => {
          if (problem) console.log(problem);
        });
      },
    };
  },
};
