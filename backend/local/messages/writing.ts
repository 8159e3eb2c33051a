/** What somebody writes: whether they may, and what comes with it. */

import { post } from '#backend/local/messages/posting.ts';
import { setRead } from '#backend/local/messages/reads.ts';
import { changeThread, messagesOf, startPost } from '#backend/local/messages/threads.ts';
import { mayNotWrite } from '#backend/local/people/acquaintance.ts';
import { hasBlocked } from '#backend/local/people/prefs.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf, type Place, requirePlace, requireVoice } from '#backend/local/shared/rights.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import { memberRank } from '#backend/permission-names/ranks.ts';

/** A place that the person may write in just now. */
export function requireWritable(call: Call, id: string): Place {
  const { me, tables } = call;
  const place = requirePlace(tables, me, id);
  // People talk there, and nobody would ever see what is written.
  if (place.channel?.type === 'voice') throw notFound('channel');
  requireVoice(call, place.room);
  const { people = [], group } = place.conversation ?? {};
  if (!group && people.some((other) => hasBlocked(tables, other, me._id))) throw mayNotWrite();
  return place;
}

type Draft = Partial<Omit<MessageRow, 'kind' | 'data'>>;

/** Writes a message on behalf of the person, whose turn it has to be where slow mode is on. */
export function write(call: Call, place: Place, draft: Draft): MessageRow {
  requireTurn(call, place);
  return put(call, place, draft);
}

/** Writes a post of a forum, where it begins a thread of its own. */
export function writePost(
  call: Call,
  forum: Place,
  { title, tags }: { title: string; tags: string[] },
  draft: Draft,
): MessageRow {
  requireTurn(call, forum);
  const thread = startPost(call, forum.id, { title, tags, at: call.now() });
  return put(call, { ...forum, id: thread._id, thread }, { ...draft, _id: thread.starter_id });
}

function put(call: Call, place: Place, draft: Draft): MessageRow {
  const message = post(call, {
    ...draft,
    channel_id: place.id,
    author_id: call.me._id,
    kind: 'text',
    data: null,
    ...(call.bot && { written_by: call.bot.id }),
  });
  if (place.thread?.archived) changeThread(call, place.id, { archived: false });
  call.typing.stop(place.id, call.me._id);
  setRead(call, call.me._id, place.id, message.created_at);
  return message;
}

function requireTurn({ me, tables, now }: Call, { id, room, channel }: Place) {
  const member = memberOf(tables.servers.get(room), me._id);
  if (!channel?.slow_seconds || !member || memberRank(member)) return;
  const began = now() - channel.slow_seconds * 1_000;
  // Removed ones count, or removing them would be a way around it.
  const rows = messagesOf(tables, id);
  for (let index = rows.length - 1; index >= 0; index--) {
    const row = rows[index];
    if (!row || row.created_at <= began) return;
    if (row.author_id !== me._id || row.kind !== 'text') continue;
    const seconds = Math.ceil((row.created_at - began) / 1_000);
    const message = `Slow mode is on. Wait ${seconds} ${seconds === 1 ? 'second' : 'seconds'}.`;
    throw new Refusal(429, 'SLOW_MODE', message);
  }
}
