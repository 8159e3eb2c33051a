const PATH = /^\/[\w.-]+\/[\w.-]+$/;
const THREAD = /^threads\.[\w-]+$/;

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
