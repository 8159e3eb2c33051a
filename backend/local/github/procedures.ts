/*
 * Answers the calls about a server's GitHub connection: it shows, starts, ends and refreshes the
 * connection, pages through its repositories and links one to a project. Where a call writes after
 * a slow listing, it checks the caller's standing once more inside `records.together`, because
 * rights and connection may have changed during the wait. The connection row's `gone` ties these
 * calls together: lower-case names that projects use but the last listing lacked. `refresh` builds
 * it anew, and `selectRepository` takes a name out again.
 */
import { connectPage } from '#backend/local/github/connect-page.ts';
import {
  mayConnect,
  reaches,
  requireConnection,
  requireConnector,
  tellConnection,
} from '#backend/local/github/connection.ts';
import { linkRepository, repositoriesOf } from '#backend/local/github/project-repositories.ts';
import type { ConnectionRow } from '#backend/local/github/tables.ts';
import { mayManage, requireProject } from '#backend/local/projects/rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { serverOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { ListedRepository } from '#backend/records/github.ts';

const PAGE = 30;

/** Further pages go on in what the first has found: looking at thousands of folders takes a while. */
const listed = new WeakMap<ConnectionRow, ListedRepository[]>();

export const githubProcedures: Router<'github'> = {
  connection({ serverId }, call) {
    requireConnector(call, serverId);
    const held = call.tables.githubConnections.get(serverId);
    if (!held) return {};
    const { organization, generation, installation_id: installationId } = held;
    return { organization, generation, installationId };
  },

  serverRepositories: {
    async waits({ serverId, page }, call) {
      const connection = requireConnection(call, serverId);
      // The first page lists anew, and later ones reuse what is held for this very row object. If
      // nothing is held for it, a later page lists for itself.
      const begun = page > 1 ? listed.get(connection) : undefined;
      const there = begun ?? (await call.repositories.list(connection.organization));
      listed.set(connection, there);
      // The whole listing is kept and filtered at each call, so a change in what the connection
      // reaches shows on the next page too. Page 2 is entries 30 to 59 of what is left.
      const reached = there.filter(({ full_name }) => reaches(connection, full_name));
      return { repositories: reached.slice((page - 1) * PAGE, page * PAGE) };
    },
  },

  start({ serverId }, call) {
    requireConnector(call, serverId);
    return { url: connectPage(call, serverId) };
  },

  disconnect({ serverId }, call) {
    requireConnector(call, serverId);
    call.tables.githubConnections.delete(serverId);
    tellConnection(call, serverId);
  },

  refresh: {
    async waits({ serverId }, call) {
      const { organization } = requireConnection(call, serverId);
      const { repositories, tables, records, now } = call;
      const there = await repositories.list(organization);
      const names = new Set(there.map(({ full_name }) => full_name.toLowerCase()));
      records.together(() => {
        // The connection may have been removed while the listing ran. This throws then, before
        // anything is patched.
        requireConnection(call, serverId);
        // Goes through the projects of this server alone. A repository that two projects use comes
        // up twice, which does no harm: `selectRepository` filters out every entry of that name.
        const gone = tables.projects
          .filter(({ id }) => tables.channels.get(id)?.server_id === serverId)
          .flatMap(({ id }) => repositoriesOf(tables, id))
          .map((name) => name.toLowerCase())
          .filter((name) => !names.has(name));
        // `gone` is replaced, not added to, so a repository that is listed again drops out of it.
        tables.githubConnections.patch(serverId, { gone, verified_at: now() });
        tellConnection(call, serverId);
      });
    },
  },

  selectRepository: {
    async waits({ groupId, repositoryId, additional = false }, call) {
      const serverId = requireLinker(call, groupId);
      const { organization } = requireConnection(call, serverId);
      const there = await call.repositories.list(organization);
      const found = there.find(({ id }) => id === repositoryId);
      call.records.together(() => {
        // Both checks are repeated after the wait, and the row is read again, so that `gone` is
        // worked out from its present state.
        requireLinker(call, groupId);
        const connection = requireConnection(call, serverId);
        // The repository was listed just now, so its name leaves `gone` before `reaches` is asked;
        // an old entry can't count against it. If nothing was found, the list stays as it is and
        // the call ends in not found.
        const gone = connection.gone.filter((name) => name !== found?.full_name.toLowerCase());
        if (!found || !reaches({ ...connection, gone }, found.full_name)) {
          throw notFound('repository');
        }
        call.tables.githubConnections.patch(serverId, { gone });
        linkRepository(call, groupId, found, additional);
      });
    },
  },
};

/** Answers with the project's server. */
export function requireLinker(call: Call, groupId: string): string {
  requireProject(call, groupId);
  const { tables, me } = call;
  const server = serverOf(tables, groupId);
  // It takes both rights, managing the project and connecting its server. A project without a
  // server is refused in the same way.
  if (!server || !mayManage(tables, me._id, groupId) || !mayConnect(call, server)) {
    throw forbidden();
  }
  return server._id;
}
