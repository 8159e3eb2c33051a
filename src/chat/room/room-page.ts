import type { MessagePage, MessageRecord } from '#backend/records/message.ts';

/** The messages that a room shows of a channel. */
export type RoomPage = {
  channelId: string;
  /** The backend's answer behind it. */
  fetched: MessagePage;
  page: MessagePage;
  /** Messages that the answer no longer covers stand in front of its own. */
  carried: boolean;
};

/**
 * The page to show. The last one stays until an answer is there, and the newest page never shrinks:
 * what newer messages pushed out of the backend's answer stays in front of it.
 *
 * @param limit how many of the newest messages were asked for; absent for an older part
 */
export function showPage(
  channelId: string,
  fetched: MessagePage | null | undefined,
  last: RoomPage | undefined,
  limit: number | undefined,
): RoomPage | undefined {
  const former = last?.channelId === channelId ? last : undefined;
  if (!fetched || former?.fetched === fetched) return former;

  // An answer that holds fewer than were asked for has lost them: they were deleted.
  const full = limit !== undefined && fetched.messages.length >= limit;
  const older = full && former ? pushedOut(former.page.messages, fetched) : [];
  const carried = older.length > 0;
  const page = carried ? { ...fetched, messages: [...older, ...fetched.messages] } : fetched;
  return { channelId, fetched, page, carried };
}

/** No more than the newest messages of a page that ends with the present. */
export function newestOf(page: MessagePage, most: number): MessagePage {
  if (!page.latest || page.messages.length <= most) return page;
  return { ...page, messages: page.messages.slice(-most), done: false };
}

function pushedOut(shown: readonly MessageRecord[], { messages, done }: MessagePage) {
  const oldest = messages[0];
  const newestShown = shown.at(-1);
  const overlap = oldest && newestShown && newestShown.created_at >= oldest.created_at;
  if (done || !overlap) return [];
  const covered = new Set(messages.map(({ id }) => id));
  return shown.filter(({ id, created_at }) => created_at <= oldest.created_at && !covered.has(id));
}
