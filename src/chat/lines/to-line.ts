/** Makes the row that the message views draw from a message of a room. */
import type { RoomBot } from '#backend/records/bot.ts';
import type { MessageQuote, MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { mentions } from '#common/texts/mentions.ts';
import type { BotMoods } from '#src/chat/lines/bot-mood.ts';
import type { AuthorLook, PersonLook } from '#src/chat/lines/people.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import { fileUrl } from '#storybook/src/lib/file-url.ts';
import type { ChatLine, RepliedLine, ThreadSummary } from '#storybook/src/lib/look/chat-line.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * The id tells which messages and quoted messages are the reader's own; the name is what an "@" in
 * a text is compared with.
 */
export type Me = Pick<PersonRecord, 'id' | 'name'>;

/** What all lines of a pane are made with. */
export type LineContext = {
  me: Me;
  author: AuthorLook;
  person: PersonLook;
  bots: readonly RoomBot[];
  /** The messages are those of a conversation or a bot's chat. */
  dm: boolean;
};

/** @param moods what each bot of the room is doing */
export function toLine(message: RoomMessage, context: LineContext, moods: BotMoods): ChatLine {
  const { me, author, person, bots, dm } = context;
  const { attachments, forwarded, reply_to: quote, thread } = message;
  const own = message.author_id === me.id;
  // Worked out once, because the row needs it as its author and eventOf takes the name from it for
  // "by".
  const look = authorOf(message, author, bots);

  // What belongs to one kind of message is undefined for the others, so a view can test for the
  // field instead of the kind. An empty list of attachments becomes undefined, too.
  return {
    id: message.id,
    rowKey: message.sentKey,
    outgoing: message.outgoing,
    problem: message.problem,
    author: look,
    authorId: message.author_id,
    at: message.created_at,
    text: message.text,
    files: attachments.length
      ? attachments.map((file) => ({ ...file, url: fileUrl(file.url, file.name) }))
      : undefined,
    edited: Boolean(message.edited_at),
    mine: own && (message.kind === 'text' || message.kind === 'joined'),
    live: message.live,
    reply: message.kind === 'bot' ? message.data : undefined,
    overPlan: overPlanOf(message, me, dm),
    event: eventOf(message, look, bots, moods),
    joined: message.kind === 'joined',
    mod: message.kind === 'moderated' ? { ...message.data, by: message.author_name } : undefined,
    replyTo: quote ? repliedLine(quote) : undefined,
    reactions: message.reactions,
    embeds: message.embeds,
    pinned: message.pinned,
    poll: message.poll ?? undefined,
    forwarded: forwarded
      ? {
          author: forwarded.author_name,
          at: forwarded.at,
          from: forwarded.from,
          files: forwarded.files,
          text: forwarded.text,
        }
      : undefined,
    pin:
      message.kind === 'pinned'
        ? { by: message.data.by, messageId: message.data.message_id, at: message.data.at }
        : undefined,
    mentionsMe:
      !own && (mentionsIn(message, me) || (!!quote && !quote.gone && quote.author_id === me.id)),
    thread: thread ? threadSummary(thread, person, bots) : undefined,
  };
}

/**
 * Words of a bot or of an event never count as a mention, even where they hold the reader's name
 * after an "@".
 */
const mentionsIn = ({ kind, text }: MessageRecord, me: Me) =>
  kind === 'text' && mentions(me.name, text, me.id);

/**
 * Undefined both for a bot that is not in the list and for one that has no worker.
 */
const workerOf = (bots: readonly RoomBot[], id: string) =>
  bots.find((bot) => bot.id === id)?.worker;

/** A bot that works for a project shows as its work, without a face. */
function authorOf(message: RoomMessage, author: AuthorLook, bots: readonly RoomBot[]): MemberLook {
  // The look from the message is the fallback: it stands for people, and for a bot that is not
  // among those given.
  const look = author(message);
  const bot = message.kind === 'bot' && bots.find(({ id }) => id === message.author_id);
  if (!bot) return look;
  // It may have got another name since.
  const { name, worker } = bot;
  return worker ? { name, bot: true, worker } : { ...look, name };
}

/**
 * For kinds other than "bot" there is no payer, so the comparison with the reader's id fails and
 * nothing is returned.
 */
function overPlanOf(message: MessageRecord, me: Me, dm: boolean): ChatLine['overPlan'] {
  const crossed = message.kind === 'bot' ? message.data.crossed : undefined;
  if (crossed?.payer !== me.id) return;
  const { ai, sandbox, credits, low } = crossed;
  return { ai, sandbox, credits: !!credits, low: !!low, server: !dm };
}

/**
 * Gives an event for "dismissed" and "spawned" and undefined for the rest. The two find their bot
 * differently: a dismissed one is the author of the message, a spawned one has to be searched for.
 */
function eventOf(
  message: MessageRecord,
  author: MemberLook,
  bots: readonly RoomBot[],
  moods: BotMoods,
): ChatLine['event'] {
  if (message.kind === 'dismissed') {
    const { data, author_id: id } = message;
    const member: MemberLook = {
      name: data.bot,
      bot: true,
      seed: id,
      mood: 'asleep',
      worker: workerOf(bots, id),
    };
    // The data is spread first, so kind and member win over keys of the same name in it.
    return { ...data, kind: 'dismissed', member };
  }
  if (message.kind !== 'spawned') return;

  const { data, thread } = message;
  const home = thread?.id ?? message.channel_id;
  // Bots are searched in the thread if the message has one, otherwise in its own channel. With
  // thread "t" and a single bot there called "a", a message that announces "Rex" still finds "a";
  // with two bots, neither called "Rex", it finds none.
  const there = bots.filter((bot) => bot.channel_id === home);
  // A thread's only bot is the one that was made for it, whatever it is called by now.
  const bot =
    there.find(({ name }) => name === data.bot) ??
    (thread && there.length === 1 ? there[0] : undefined);
  // A bot has either a worker or a mood, never both. Without a bot the member stays undefined, and
  // the row has the announced name from the data.
  const member: MemberLook | undefined = bot && {
    name: bot.name,
    bot: true,
    seed: bot.id,
    ...(bot.worker ? { worker: bot.worker } : { mood: moods.get(bot.id) }),
  };
  return { ...data, kind: 'spawned', by: author.name, member };
}

function repliedLine(quote: MessageQuote): RepliedLine {
  // A quoted message that is gone keeps its id; the other fields are filled with empty values so
  // that the shape stays the same.
  if (quote.gone) return { id: quote.id, author: '', text: '', files: 0, gone: true };
  const { id, author_name: author, text, files, at } = quote;
  return { id, author, text, files, at };
}

function threadSummary(
  { latest, ...thread }: NonNullable<MessageRecord['thread']>,
  person: PersonLook,
  bots: readonly RoomBot[],
): ThreadSummary {
  // Without a last answer, the rest of the thread is passed on as it is, with no "latest" key.
  if (!latest) return thread;
  const { author_id: id, author: name, text, at } = latest;
  // A bot keeps the name it had when it wrote, and its id is the seed. A person goes through the
  // lookup, with that name handed over as well.
  const author: MemberLook = latest.bot
    ? { name, bot: true, seed: id, worker: workerOf(bots, id) }
    : person(id, name);
  return { ...thread, latest: { author, text, at } };
}
