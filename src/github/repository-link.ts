/**
 * Links the repository that was chosen for a new project, behind it: the project opens at once.
 *
 * Until the backend confirms the link, a receipt stays on this machine, so that it can be tried again
 * without making the project a second time.
 */
import { z } from 'zod';
import { createReleases, type Release } from '#common/releases.ts';
import { readJson } from '#realtime/read-json.ts';
import { keepText, readKept } from '#src/lib/lasting-texts.ts';
import type { RepositoryRow } from '#storybook/src/lib/github/project-github.ts';

const CHANGED = 'project-repository-link';

const receipt = z.object({
  id: z.int().min(1),
  fullName: z.string(),
  private: z.boolean(),
  page: z.int().min(1).max(1_000),
});

export type RepositoryLink = z.output<typeof receipt>;

type LinkedProject = { repository?: { id: number; current: boolean } | undefined } | null;

type Api = {
  read(groupId: string): Promise<LinkedProject>;
  select(choice: { groupId: string; repositoryId: number; page: number }): Promise<unknown>;
};

const keyOf = (viewerId: string, groupId: string) => `${CHANGED}:${viewerId}:${groupId}`;

/** In place of a storage that refuses: null for what it couldn't remove. */
const unstored = new Map<string, string | null>();
const linking = new Set<string>();

function store(key: string, text: string | null) {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    unstored.set(key, text);
  }
  // For a program that ends before the page's storage has reached the disk.
  keepText(key, text ?? undefined);
  tell();
}

const tell = () => void window.dispatchEvent(new Event(CHANGED));

export const rememberRepositoryLink = (viewerId: string, groupId: string, link: RepositoryLink) =>
  store(keyOf(viewerId, groupId), JSON.stringify(link));

export const clearRepositoryLink = (viewerId: string, groupId: string) =>
  store(keyOf(viewerId, groupId), null);

export function readRepositoryLink(viewerId: string, groupId: string): string | undefined {
  const key = keyOf(viewerId, groupId);
  const held = unstored.get(key);
  if (held !== undefined) return held ?? undefined;
  try {
    return localStorage.getItem(key) ?? readKept(key);
  } catch {
    return readKept(key);
  }
}

/** What somebody else has left there is no receipt. */
export const parseRepositoryLink = (text: string | undefined): RepositoryLink | undefined =>
  readJson(receipt, text ?? '') ?? undefined;

export const isLinking = (viewerId: string, groupId: string): boolean =>
  linking.has(keyOf(viewerId, groupId));

export function subscribeRepositoryLink(notify: () => void): Release {
  const release = createReleases();
  for (const event of [CHANGED, 'storage']) {
    window.addEventListener(event, notify);
    release.add(() => window.removeEventListener(event, notify));
  }
  return release.release;
}

export async function linkProjectRepository(
  groupId: string,
  { id, page }: Pick<RepositoryRow, 'id' | 'page'>,
  { read, select }: Api,
) {
  const isLinked = async () => {
    const repository = (await read(groupId))?.repository;
    return repository?.id === id && repository.current;
  };
  if (await isLinked()) return;
  await select({ groupId, repositoryId: id, page });
  if (!(await isLinked())) throw new Error('Couldn’t confirm the repository link. Try again.');
}

export function linkInBackground(
  viewerId: string,
  groupId: string,
  { id, fullName, private: isPrivate, page }: RepositoryRow,
  api: Api,
) {
  const key = keyOf(viewerId, groupId);
  linking.add(key);
  const link = { id, fullName, private: isPrivate, page };
  rememberRepositoryLink(viewerId, groupId, link);
  linkProjectRepository(groupId, link, api)
    .then(
      () => clearRepositoryLink(viewerId, groupId),
      // The receipt stays, and the project shows it with another try.
      () => {},
    )
    .finally(() => {
      linking.delete(key);
      tell();
    });
}
