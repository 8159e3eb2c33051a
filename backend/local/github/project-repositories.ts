/*
 * Keeps which repositories a project uses: at most one linked, held with its id and privacy, and
 * others held by name only. Names are compared without regard to case throughout. Linking and
 * dropping replace the project's whole entry and then tell the project. Reading goes through
 * `repositoriesOf`, and whether a name is still usable is worked out from the server's connection
 * at each reading, not stored.
 */
import { reaches } from '#backend/local/github/connection.ts';
import type { ProjectRepositories } from '#backend/local/github/tables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { ListedRepository } from '#backend/records/github.ts';
import type { Project, ProjectRecord } from '#backend/records/project.ts';

/**
 * One object shared by all projects without an entry, so nobody may change it or its list in
 * place.
 */
const NONE: ProjectRepositories = { others: [] };

const heldBy = ({ projectRepositories }: Tables, groupId: string) =>
  projectRepositories.get(groupId) ?? NONE;

const isCalled = (name: string) => (other: string) => other.toLowerCase() === name.toLowerCase();

/** All that a project may use, the linked one first. */
export function repositoriesOf(tables: Tables, groupId: string): string[] {
  const { linked, others } = heldBy(tables, groupId);
  // The linked name can stand among the others as well, when it was added once more as an
  // additional one. It is shown once, in front.
  return linked
    ? [linked.full_name, ...others.filter((name) => !isCalled(linked.full_name)(name))]
    : others;
}

const isCurrent = (tables: Tables, groupId: string, fullName: string) =>
  reaches(tables.githubConnections.get(tables.channels.get(groupId)?.server_id ?? ''), fullName);

/** Those that its server still reaches. */
export const reachedRepositories = (tables: Tables, groupId: string): string[] =>
  repositoriesOf(tables, groupId).filter((name) => isCurrent(tables, groupId, name));

export function linkRepository(
  backend: Backend,
  groupId: string,
  { id, full_name, private: isPrivate }: ListedRepository,
  additional: boolean,
) {
  const { tables } = backend;
  const { linked, others } = heldBy(tables, groupId);
  // Taking the name out first keeps it from standing twice among the others, also when it comes in
  // another case.
  const rest = others.filter((name) => !isCalled(full_name)(name));
  // With `x` linked and `y` among the others, adding `z` gives `x` linked and `y`, `z` as others.
  // Linking `y` instead leaves `y` linked and no others: the former linked one is not moved down
  // among them.
  tables.projectRepositories.set(
    groupId,
    additional
      ? { ...(linked && { linked }), others: [...rest, full_name] }
      : { linked: { id, full_name, private: isPrivate }, others: rest },
  );
  tellProject(backend, groupId);
}

export function dropRepository(backend: Backend, groupId: string, fullName: string) {
  const { tables } = backend;
  const { linked, others } = heldBy(tables, groupId);
  const isGone = isCalled(fullName);
  // The name goes from both places, since one left among the others would show up again once the
  // link is gone.
  tables.projectRepositories.set(groupId, {
    ...(linked && !isGone(linked.full_name) && { linked }),
    others: others.filter((name) => !isGone(name)),
  });
  tellProject(backend, groupId);
}

export function readRepositories(
  tables: Tables,
  groupId: string,
): Pick<Project, 'repository' | 'repos'> {
  const { linked } = heldBy(tables, groupId);
  return {
    repos: repositoriesOf(tables, groupId),
    ...(linked && {
      repository: { ...linked, current: isCurrent(tables, groupId, linked.full_name) },
    }),
  };
}

/** What was seen of a pull request says nothing of now once its repository is out of reach. */
export function withStanding(tables: Tables, groupId: string) {
  // Worked out once for all the records that the returned function is used on, so take a new
  // function after the connection or the repositories change.
  const reached = new Set(reachedRepositories(tables, groupId).map((name) => name.toLowerCase()));
  return (record: ProjectRecord): ProjectRecord => {
    const { github, githubActivity } = record;
    // Records without `github` pass through untouched. One without a snapshot names no repository
    // and counts as out of reach. The others get a changed copy, and the stored record stays as it
    // is.
    if (!github || reached.has(github.snapshot?.repo.toLowerCase() ?? '')) return record;
    return {
      ...record,
      github: { ...github, status: 'stale' },
      ...(githubActivity && { githubActivity: { ...githubActivity, status: 'unconfirmed' } }),
    };
  };
}
