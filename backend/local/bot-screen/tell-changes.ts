/*
 * Posts a message from each bot that holds a running loan of the caller's screen and belongs to
 * this place, listing old and new values. Without such a bot nothing is posted.
 */
import { loans } from '#backend/local/bot-screen/loans.ts';
import { plainText } from '#backend/local/bot-screen/plain-text.ts';
import { post } from '#backend/local/messages/posting.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { Place } from '#backend/local/shared/rights.ts';
import type { ScreenChange } from '#backend/records/screen-call.ts';

const SHOWN = 100;

/** The bots here that have this person's screen say what was picked on it. */
export function tellChanges(call: Call, place: Place, changes: ScreenChange[]) {
  const { tables, me } = call;
  // A bot belongs to a channel, so within a thread the parent counts as well. Outside one the
  // second entry is undefined.
  const here = [place.id, place.thread?.parent_id];
  for (const { bot_id } of loans(call, ({ person_id }) => person_id === me._id)) {
    const bot = tables.bots.get(bot_id);
    if (!bot || !here.includes(bot.channel_id)) continue;
    const name = authorName(tables, me._id);
    const lines = changes.map(
      ({ label, value, previous }) =>
        `- ${plainText(label, SHOWN)}: ${inWords(value)} (it was ${inWords(previous)})`,
    );
    const text = [`On ${name}’s screen:`, '', ...lines].join('\n');
    post(call, {
      channel_id: place.id,
      author_id: bot_id,
      kind: 'bot',
      data: { status: 'done', parts: [{ type: 'text', text }], for: name, for_id: me._id },
    });
  }
}

/**
 * Lists are put into words item by item: [85, true] becomes “85”, on. An empty list reads as
 * nothing, like null or an empty text, while 0 and false keep their own words.
 */
function inWords(value: unknown): string {
  if (typeof value === 'boolean') return value ? 'on' : 'off';
  if (value === null || value === undefined || value === '') return 'nothing';
  if (Array.isArray(value)) return value.map(inWords).join(', ') || 'nothing';
  return `“${plainText(typeof value === 'string' ? value : JSON.stringify(value), SHOWN)}”`;
}
