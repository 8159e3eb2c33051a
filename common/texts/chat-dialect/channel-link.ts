/** Links to a channel, or to a thread of one: how they are written, and how they are read. */

const PATH = /^\/[\w.-]+\/[\w.-]+$/;
const THREAD = /^threads\.([\w-]+)$/;

/** Where the app itself opens it. */
export const channelPath = (serverId: string, channelId: string, threadId?: string) =>
  `/channels/${serverId}/${channelId}${threadId ? `?thread=threads.${threadId}` : ''}`;

/** For texts, and for other programs. */
export const linkToChannel = (...place: Parameters<typeof channelPath>) =>
  `plenora:/${channelPath(...place)}`;

/** The path in the app of a link to a channel, or to a thread of one; nothing for other addresses. */
export function channelLink(value?: string): string | undefined {
  if (!value || !URL.canParse(value)) return;
  const { protocol, host, username, password, pathname, searchParams } = new URL(value);
  if (protocol !== 'plenora:' || host !== 'channels' || username || password) return;
  if (!PATH.test(pathname)) return;
  const thread = searchParams.get('thread');
  if (!thread) return `/channels${pathname}`;
  return THREAD.test(thread)
    ? `/channels${pathname}?thread=${encodeURIComponent(thread)}`
    : undefined;
}

/** The thread that the query of a path in the app names. */
export function threadIn(query = ''): string | undefined {
  const thread = new URLSearchParams(query).get('thread');
  return thread?.replace(THREAD, '$1') || undefined;
}
