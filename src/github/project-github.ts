/*
 * Connects the store in create-project-github to the backend for one server and one viewer. Access
 * is settled in steps, from what the window already knows to the server's details and then the
 * connection itself, and a no at one step spares the requests after it.
 */
import { createProjectGithub, rowOf } from '#src/github/create-project-github.ts';
import { hasGithubPages } from '#src/github/has-pages.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { getPlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';

type Client = { serverId: string; viewerId: string; serverSettings?: (() => void) | undefined };

/** The connection of one server, for one person: each change of either needs another one. */
export const projectGithubClient = ({ serverId, viewerId, serverSettings }: Client) =>
  createProjectGithub({
    async access() {
      // Who may do nothing about the connection needn't hear that it can't be looked at.
      if (isKnownStranger(serverId)) return { canManage: false };
      const detail = await rpc.servers.get({ serverId });
      const me = detail?.members.find(({ id }) => id === viewerId);
      // A timeout in the past no longer counts, and neither null nor undefined is one.
      const isOut = me?.timeout != null && me.timeout > Date.now();
      if (!detail?.can.includes('can_manage_github') || isOut) return { canManage: false };
      // Taken out of the rest, so that it goes back in just where GitHub has pages; without it
      // there is no managementURL.
      const { installationId, ...connection } = await rpc.github.connection({ serverId });
      return {
        ...connection,
        ...(hasGithubPages() && { installationId }),
        canManage: true,
        details: detail.server.github_org,
      };
    },
    repositories: async (page) =>
      (await rpc.github.serverRepositories({ serverId, page })).repositories.map(rowOf),
    connect: () => saying(rpc.github.start({ serverId })),
    disconnect: () => saying(rpc.github.disconnect({ serverId })),
    verify: () => saying(rpc.github.refresh({ serverId })),
    ...(serverSettings && { serverSettings }),
  });

/**
 * False also when another server is open: then nothing is known here, and the backend is asked.
 */
function isKnownStranger(serverId: string): boolean {
  const place = getPlace();
  return place.server?._id === serverId && !can(place, 'can_manage_github');
}
