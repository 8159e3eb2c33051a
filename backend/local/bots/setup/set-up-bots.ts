/** How Setup makes and changes bots. No model reads along, so it says what the bot will really do. */
import { beyondScript, keyAndPlace } from '#backend/local/bots/jobs/beyond-script.ts';
import { jobsOf } from '#backend/local/bots/jobs/jobs.ts';
import { withoutWork } from '#backend/local/bots/jobs/without-work.ts';
import { botName } from '#backend/local/bots/making/bot-name.ts';
import { freeFace } from '#backend/local/bots/making/free-face.ts';
import { makeBot } from '#backend/local/bots/making/make-bot.ts';
import { pickFor } from '#backend/local/bots/making/pick-for.ts';
import { changeBot } from '#backend/local/bots/setup/change-bot.ts';
import { type Draft, readWish, type Wish } from '#backend/local/bots/setup/read-words.ts';
import { SETUP } from '#backend/local/bots/setup/setup-bot.ts';
import { beginChat } from '#backend/local/bots/talking/begin-chat.ts';
import { retimed } from '#backend/local/orders/daily-time.ts';
import type { Manner } from '#backend/local/orders/manner.ts';
import { conversationName } from '#backend/local/people/conversations.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { Desk } from '#backend/local/replies/desk.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import { linkToChannel } from '#common/texts/chat-dialect/channel-link.ts';
import { escapePattern } from '#common/texts/escape-pattern.ts';
import { createTurnsByKey } from '#common/turns.ts';

export type Profile = Extract<ReplyPart, { type: 'profile' }>;

const DAY_MS = 86_400_000;
const TONES = ['Friendly, and short.', 'Cheerful, and to the point.', 'Calm, and kind.'];

/** Each line is heard with all that came before it, however quickly it was written. */
const inTurn = createTurnsByKey();

/**
 * Only Setup's own chats get an answer: for another bot, or a conversation without `setup`,
 * nothing is returned. Otherwise the work waits its turn in that conversation, then looks up the
 * bot afresh and goes to `change` if it is there, or to `propose` while there is only a draft.
 */
export const setUpBots: Skill = (asked) => {
  const { backend, asker, bot, placeId, text } = asked;
  const setup = backend.tables.conversations.get(placeId)?.setup;
  if (bot.id !== SETUP || !setup) return;
  const call: Call = { ...backend, me: asker };
  return (desk) =>
    inTurn(placeId, async () => {
      // The turn may have waited behind earlier lines, so a stop is noticed here, before anything
      // is read or written.
      desk.signal.throwIfAborted();
      // The bot may have been made just now.
      const { bot_id = '' } = backend.tables.conversations.get(placeId)?.setup ?? {};
      const existing = backend.tables.bots.get(bot_id);
      // A bot without a room counts as not made yet, and its draft then comes from the messages.
      const known = existing?.room ? draftOf(existing) : lastDraft(asked);
      const wish = readWish(text, !!known?.job);
      try {
        if (existing?.room) await change(call, desk, asked, existing, wish);
        else await propose(call, desk, asked, setup.channel_id, wish);
      } catch (failure) {
        // A `Refusal` is an answer to the person and is said in the chat; other failures go on to
        // the caller.
        if (!(failure instanceof Refusal)) throw failure;
        await desk.say(failure.message);
      }
    });
};

/** It is there already: what is said of it holds at once. */
async function change(call: Call, desk: Desk, asked: Asked, bot: BotRow, wish: Wish) {
  const { draft, act, said } = wish;
  const now = draftOf(bot);
  const wanted = changed(draft ? savedOver(now, draft, lastIn(asked, shownIn)) : now, wish);
  // Comparing as text works because `draftOf` and `changed` both list name, job, tone and face in
  // this order. Another order in one of them would make plain talk look like a change.
  const isSame = JSON.stringify(wanted) === JSON.stringify(now);
  if (isSame && !draft) {
    if (act) await desk.say(`${bot.name} is there already.`);
    else if (wish.ends !== undefined)
      await desk.say(`${bot.name} does nothing like that by itself.`);
    else if (said === 'thanks') await desk.say("You're welcome.");
    else if (said === 'no') await desk.say('Then it stays as it is.');
    else await desk.say(`${promise(call, bot.room, draftOf(bot))} What should be different?`);
    if (act) desk.reply.add(savedProfile(call, bot));
    return;
  }
  const next = call.records.together(() => changeBot(call, bot, wanted));
  await desk.say(
    next.prompt === bot.prompt ? 'Saved.' : `Saved. ${promise(call, next.room, draftOf(next))}`,
  );
  desk.reply.add(savedProfile(call, next));
}

/** What somebody left as it was shown to them is as others have made it since. */
function savedOver(now: Draft, saved: Draft, shown: Draft | undefined): Draft {
  // Each field is settled alone. Say the card showed the job “Post a line.”, somebody saves it
  // with the new name “Moss”, and the job is “Sing.” by now: the saved job equals the shown one,
  // so “Sing.” stays, while “Moss” wins. With no card to compare, what was saved wins.
  const last = (field: keyof Draft) => (saved[field] === shown?.[field] ? now : saved)[field];
  return { name: last('name'), job: last('job'), tone: last('tone'), face: last('face') };
}

/**
 * The draft lives only in the messages until the person says to make it. Without a job this asks
 * for one, and talk such as thanks is answered before `complete`, leaving the draft as it was.
 */
async function propose(call: Call, desk: Desk, asked: Asked, channelId: string, wish: Wish) {
  const place = requirePlace(call.tables, call.me, channelId);
  const known = wish.draft ?? lastDraft(asked);
  const draft = changed(known, wish);
  if (!draft.job) {
    const asks = wish.said === 'question' || wish.said === 'hello';
    await desk.say(
      asks
        ? 'I make bots. Say in a line what yours should do, such as “Keep our films” or “Tell a joke every morning”.'
        : 'What should the bot do? A line or two will do.',
    );
    // What else was said of it isn't lost.
    if (wish.change) desk.reply.add(proposedProfile(call, channelId, draft));
    return;
  }
  if (wish.said && !wish.draft) {
    const then = `Say **make it** once ${draft.name} is as you like it.`;
    const answers: Partial<Record<Manner, string>> = {
      thanks: `You're welcome. ${then}`,
      no: 'What should be different?',
    };
    await desk.say(answers[wish.said] ?? `${promise(call, place.room, draft)} ${then}`);
    return;
  }
  // This fills the draft in place, so it has to come before making, trying and showing, which all
  // use the result.
  complete(call, place.room, draft);

  if (wish.act === 'make') {
    const { name, job: prompt, tone: personality, face } = draft;
    // The bot and the note of it in the conversation are written together. With `bot_id` set
    // there, the next line finds the bot and goes to `change`, so a second “make it” makes no
    // second bot.
    const bot = call.records.together(() => {
      const made = makeBot(call, place, { name, prompt, personality, face }).bot;
      const setup = { channel_id: channelId, bot_id: made.id, made: true } as const;
      call.tables.conversations.patch(asked.placeId, { setup });
      return made;
    });
    const profile = savedProfile(call, bot);
    await desk.say(`${bot.name} is in ${profile.place} now. Say hi!`);
    desk.reply.add(profile);
    return;
  }
  if (wish.act === 'try') {
    const dmId = call.records.together(() => letTry(call, draft));
    await desk.say(
      `[${draft.name} is in a chat of your own](${linkToChannel('dms', dmId)}) for a day. Ask it something there, and come back here to make it.`,
    );
  } else {
    await desk.say(`Here is ${draft.name}. ${promise(call, place.room, draft)}`);
  }
  // This card is also the memory: the next line gets its draft from it through `lastDraft`. After
  // a try it is shown again, still as a draft, because the trial leaves `setup` as it was.
  desk.reply.add(proposedProfile(call, channelId, draft));
}

/** Gives a draft what nobody has said yet, and a name that nobody else has there. */
export function complete({ tables }: Call, room: string, draft: Draft) {
  // The name goes through `botName` even when one was said, while face and tone are filled only
  // when empty. It comes first because the face is looked up with the settled name.
  draft.name = botName(tables, room, draft.name);
  draft.face ||= freeFace(tables, room, draft.name);
  draft.tone ||= pickFor(TONES, draft.job);
}

export const proposedProfile = (call: Call, channelId: string, draft: Draft): Profile => ({
  type: 'profile',
  ...draft,
  place: placeName(call, channelId),
  status: 'draft',
});

/** The same bot where nobody else meets it, for a day. */
function letTry(call: Call, { name, job: prompt, tone: personality, face }: Draft): string {
  // The chat has to exist first, since the bot is made in a place; the bot's id is then written
  // back to it.
  const dmId = beginChat(call);
  const place = requirePlace(call.tables, call.me, dmId);
  const expires_at = call.now() + DAY_MS;
  const { bot } = makeBot(call, place, { name, prompt, personality, face, expires_at });
  call.tables.conversations.patch(dmId, { bot_id: bot.id });
  return dmId;
}

/** What it will really do, before anybody makes it. */
function promise(
  { tables }: Call,
  room: string,
  { name, job }: Pick<Draft, 'name' | 'job'>,
): string {
  const server = tables.servers.get(room);
  // Two jobs that say “a” and “b” come out as “It a. It also b.”, followed by the limits. Where no
  // job is found, the sentence about the script stands alone.
  const [first, ...others] = jobsOf(job).map(({ says }) => says(job));
  const limits = beyondScript(job, server);
  if (first) return [`It ${[first, ...others].join('. It also ')}.`, ...limits].join(' ');
  return `Without a model, ${name} follows a script: it keeps a list, notes and files for you, and answers whoever calls it. The rest of that job is beyond it, until you add ${keyAndPlace(server)}.`;
}

/**
 * The order is fixed: first the new time, then the swapped words, then either the work that ends
 * or the work that is added. Where something ends, `more` is left out.
 */
function changed(draft: Draft | undefined, { change = {}, ends }: Wish): Draft {
  const { more = '', time, swap, ...rest } = change;
  const next = { name: '', job: '', tone: '', face: '', ...draft, ...rest };
  const job = swapped(time ? retimed(next.job, time) : next.job, swap);
  if (ends !== undefined) return { ...next, job: withoutWork(job, ends) };
  return { ...next, job: `${job} ${more}`.trim() };
}

/** Where the job has no such words, what was said is one thing more to do. */
function swapped(job: string, swap: NonNullable<Wish['change']>['swap']): string {
  if (!swap) return job;
  const { from, to } = swap;
  // "Riddles instead of jokes", of a bot that is to "tell a joke".
  const [one, other] = [from, to].map((words) => words.replace(/s$/, ''));
  const named = new RegExp(`(?<!\\p{L})${escapePattern(one ?? '')}(s?)(?!\\p{L})`, 'giu');
  // From “jokes” to “riddles”, `one` is “joke” and `other` is “riddle”: “a joke” becomes “a
  // riddle”, and “jokes” becomes “riddles”. If `from` has no s at its end, `to` is used as it was
  // said. Because this is a function, a `$` in the words is taken literally.
  const next = job.replace(named, (_, many) => (many || from === one ? to : (other ?? to)));
  return next === job ? `${job} Rather ${to} than ${from}.` : next;
}

export const draftOf = ({ name, prompt, personality = '', face = '' }: BotRow): Draft => ({
  name,
  job: prompt,
  tone: personality,
  face,
});

/** What Setup has proposed, or the person has saved since. */
export const lastDraft = (asked: Asked): Draft | undefined =>
  lastIn(asked, (row) => shownIn(row) ?? readWish(row.text).draft);

function lastIn(
  { backend, placeId }: Asked,
  read: (row: MessageRow) => Draft | undefined,
): Draft | undefined {
  for (const row of backend.tables.messages.in(placeId).toReversed()) {
    const draft = read(row);
    if (draft) return draft;
  }
}

/** The bot as Setup has shown it there. */
function shownIn({ kind, data }: MessageRow): Draft | undefined {
  const profile = kind === 'bot' && data.parts.findLast((part) => part.type === 'profile');
  if (!profile) return;
  const { name, job, tone, face } = profile;
  return { name, job, tone, face };
}

export function savedProfile(call: Call, bot: BotRow): Profile {
  const { room, channel_id } = bot;
  // A conversation's room is `dm:` and its id, but its link is `/channels/dms/` and the id, so the
  // room can't go into the link as it is.
  const sid = room.startsWith('dm:') ? 'dms' : room;
  return {
    type: 'profile',
    ...draftOf(bot),
    place: placeName(call, channel_id),
    status: 'saved',
    link: `/channels/${sid}/${channel_id}`,
  };
}

/**
 * A conversation is named from the asker's side: ann sees “ben” for hers with him. An id that is
 * neither a channel nor a conversation gives no name.
 */
function placeName({ tables, me }: Call, id: string): string | undefined {
  const channel = tables.channels.get(id);
  const conversation = tables.conversations.get(id);
  if (channel) return `#${channel.name}`;
  return conversation && conversationName(tables, conversation, me._id);
}
