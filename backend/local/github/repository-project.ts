/*
 * Sets up a backend for tests, with a server, an organization connected to it and a project linked
 * to the repository `ferry`. The steps run in order, since later ones need what earlier ones give:
 * the server's id names the organization, and the project's id goes into the link. `pulls` and
 * `refresh` ask for the project anew at each call, so they see its present records.
 */
import { join } from 'node:path';
import { newClone, newFolder } from '#backend/local/github/testing.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { Project, ProjectRecord } from '#backend/records/project.ts';

type Options = Parameters<typeof newBackend>[0];

/** A project of Mia's with a repository that reaches this machine, and somebody's own clone of it. */
export async function openRepositoryProject(options?: Options) {
  const folder = options?.folder ?? newFolder();
  const backend = await newBackend({ folder, ...options });
  const mia = backend.join('mia');
  const { serverId } = await mia.rpc.servers.create({ name: 'Harbour' });
  const { url } = await mia.rpc.github.start({ serverId });
  const organization = `boats-${serverId.slice(0, 6).toLowerCase()}`;
  const body = new URLSearchParams({ organization, repository: 'ferry', reach: 'all' });
  const connected = await fetch(url, { method: 'POST', body });
  if (!connected.ok) throw new Error(await connected.text());
  // Has to match how `createRepositories` lays them out: `repositories`, then the organization,
  // then the name with `.git`.
  const path = join(folder, 'repositories', organization, 'ferry.git');
  const { groupId } = await mia.rpc.projects.create({ serverId, name: 'Ferry', purpose: 'A boat' });
  const link = async () => {
    const { repositories } = await mia.rpc.github.serverRepositories({ serverId, page: 1 });
    // Ids from `idOf` begin at 1, so 0 matches none of them.
    const repositoryId =
      repositories.find(({ full_name }) => full_name.endsWith('/ferry'))?.id ?? 0;
    await mia.rpc.github.selectRepository({ groupId, repositoryId, page: 1 });
  };
  await link();
  // Nobody is there to be asked.
  await mia.rpc.projects.setAlwaysPr({ groupId, on: true });
  const project = async () => (await mia.rpc.projects.get({ groupId })) as Project;
  const pulls = async (): Promise<ProjectRecord[]> =>
    (await project()).records.filter(({ kind }) => kind === 'pull_request');
  // Takes the version from the project and not from the caller, whose record may be older by now.
  const refresh = async ({ id: recordId }: { id: string }) => {
    const { version: expectedVersion = 0 } =
      (await pulls()).find(({ id }) => id === recordId) ?? {};
    await mia.rpc.projects.refreshPullRequestActivity({ groupId, recordId, expectedVersion });
    // Read again, since the record found above is from before the refresh.
    const found = (await pulls()).find(({ id }) => id === recordId);
    if (!found) throw new Error('No pull request');
    return found;
  };

  /** The desk of the project's bot. What it uses must work, or the test hears why not. */
  async function sit() {
    const { desk, end } = await askBot(mia, groupId, 'Hello');
    // Throws where a tool fails, while `desk.use` itself tells it by `failed`.
    const use = async (name: string, input: object = {}) => {
      const { text, failed } = await desk.use(name, input);
      if (failed) throw new Error(`${name}: ${text}`);
      return text;
    };
    return { desk, use, end };
  }

  return {
    ...{ backend, folder, mia, serverId, groupId, organization, path, link },
    ...{ project, pulls, refresh, sit },
    clone: newClone(path),
  };
}
