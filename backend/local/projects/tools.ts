/** What the bots of a project can do in it. */
import { z } from 'zod';
import { mayTell } from '#backend/local/bot-things/audience.ts';
import { noteRead, requireKnown } from '#backend/local/bots/known-words.ts';
import { bytesOf, filesAt } from '#backend/local/computer/files.ts';
import { toPath } from '#backend/local/computer/paths.ts';
import { readCopied } from '#backend/local/github/copies.ts';
import { change } from '#backend/local/messages/posting.ts';
import { authorName } from '#backend/local/people/people.ts';
import { hopsOf, MAX_HOPS } from '#backend/local/projects/hops.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import { startWorker } from '#backend/local/projects/start-worker.ts';
import type { ProjectRow, WorkRecord } from '#backend/local/projects/tables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { hasOverheard, readWish, wordsFor } from '#backend/local/projects/wishes.ts';
import { addRecord, editTicket, recordsOf } from '#backend/local/projects/work-records.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { seesChannel } from '#backend/local/shared/rights.ts';
import { messageFile, storeUpload } from '#backend/local/shared/uploads.ts';
import type { ChannelRow } from '#backend/local/storage/rows.ts';
import { MAX_TICKET_DETAIL, MAX_TICKET_TITLE, TICKET_STATUSES } from '#backend/records/project.ts';

const key = z.string().min(1).max(100);
const title = plainWords.max(MAX_TICKET_TITLE);
const detail = z.string().max(MAX_TICKET_DETAIL);
const line = plainWords.max(300);

/**
 * Every tool finds its project through projectAt when it runs, so the rights of whoever asks are
 * checked on each call. Where a tool has `asks`, what that returns is put to people first;
 * returning nothing lets it go ahead, and throwing refuses it.
 */
export const projectTools = {
  project_read: botTool({
    text: "Shows your project: what it is for, its tickets with their keys, and people's answers.",
    input: z.object({}),
    // Reading has an effect: describe notes each record as read, which project_record relies on
    // before it changes a ticket's words.
    run(_, at) {
      const project = projectAt(at);
      const records = recordsOf(at.backend.tables, project.id).map((record) =>
        describe(at, record),
      );
      return [`The project is for: ${project.purpose}`, ...records].join('\n');
    },
  }),

  project_record: botTool({
    text: 'Makes a ticket, or changes the one with that key. Or asks people something, for a ticket where it is about one: the answer comes to you, so end your reply after asking. Or suggests a thread that people can start.',
    input: z.object({
      kind: z.enum(['ticket', 'question', 'suggestion']).default('ticket'),
      key: key.optional().describe('Of the ticket to change'),
      title: title.optional().describe('Of something new, or a new one for the ticket'),
      detail: detail.optional().describe('Markdown. Each line of a ticket is a step of its work'),
      status: z.enum(TICKET_STATUSES).optional(),
      ticket: key.optional().describe('The key of the ticket that a question is about'),
      choices: z.array(line).min(2).max(4).optional().describe('Answers to pick from'),
      recommended: z.int().min(0).max(3).optional().describe('The place of the best one'),
      consequences: z.array(line).max(4).optional().describe('What each choice leads to'),
    }),
    arg: ({ title: called, key: named }) => called ?? named ?? '',
    run({ kind, ticket, key: named, ...fields }, at) {
      const project = projectAt(at);
      // A bot that has only overheard something may still ask a question or make a suggestion, but
      // neither make nor change a ticket. A given key always means a change, whatever `kind` says.
      if (kind === 'ticket' || named) requireAsked(at);
      const { backend, bot } = at;
      if (named) {
        const { title: called, detail: words, status } = fields;
        // An empty detail is a real change that clears the text, hence the comparison with
        // undefined. Left out fields stay as they are.
        const edit = {
          ...(called && { title: called }),
          ...(words !== undefined && { detail: words }),
          ...(status && { status }),
        };
        const found = ticketNamed(at, project, named);
        // Only new words can overwrite what somebody else wrote meanwhile, so a mere change of
        // status skips this check. It has to come before editTicket.
        if (called || words !== undefined) {
          requireKnown(at, found.id, wordsChangedAt(found, bot.id), () => describe(at, found));
        }
        return describe(at, editTicket(backend, found, edit, bot.id));
      }
      // The tool's names differ from the stored ones: 'ticket' is kept as 'goal' and 'question' as
      // 'decision'. With `ticket` given, its key is turned into the id that links the two.
      const made = makeRecord(at, project, {
        ...fields,
        kind: kind === 'ticket' ? 'goal' : kind === 'question' ? 'decision' : 'suggestion',
        ...(ticket && { goalId: ticketNamed(at, project, ticket).id }),
      });
      return describe(at, made);
    },
  }),

  team_start: botTool({
    text: 'Starts a thread in which a bot of its own works on a ticket, given by its key or new.',
    input: z.object({ title, detail: detail.default(''), ticket: key.optional() }),
    arg: ({ title: called }) => called,
    asks({ title: called }, at) {
      // Nobody is asked for what it can't do anyway.
      projectAt(at);
      requireAsked(at);
      // Bots can start bots that start bots; this count ends the chain.
      const hops = hopsOf(at.backend.tables, at.bot.id);
      if (hops >= MAX_HOPS) throw forbidden('Too many bots have handed this on. Do it yourself.');
      if (isAskedToStart(at)) return;
      return { what: `Start one more bot, which costs while it works, on: ${called}` };
    },
    run({ ticket: named, ...fields }, at) {
      const { backend } = at;
      const asker = at.by ?? at.asker;
      const project = projectAt(at);
      // Checked again although `asks` did so already: somebody may have taken time to approve, and
      // things can have changed since.
      requireAsked(at);
      const ticket = named
        ? ticketNamed(at, project, named)
        : makeRecord(at, project, { ...fields, kind: 'goal' });
      beginThread(at, project, ticket, asker._id);
      // The owner is read from the table again, as beginThread has only just given the ticket to
      // the new bot.
      return `Started: ${authorName(backend.tables, backend.tables.work.get(ticket.id)?.owner ?? '')} works on it.`;
    },
  }),

  project_listen: botTool({
    text: 'Has you hear what people write in another channel of the server, too.',
    input: z.object({ channel: z.string().min(1).max(200).describe('Its name or id') }),
    arg: ({ channel }) => channel,
    asks({ channel: named }, at) {
      // Looked up before anybody is asked, so that people never have to decide about a channel
      // that would be refused anyway.
      const { name } = channelToHear(at, projectAt(at), named);
      if (wishOf(at)?.kind === 'listen') return;
      return { what: `Hear all that people write in #${name}, which costs each time` };
    },
    run({ channel: named }, at) {
      const { backend } = at;
      const { tables } = backend;
      const project = projectAt(at);
      const channel = channelToHear(at, project, named);
      // Asking for the same channel twice adds no second entry and tells nobody, but still
      // succeeds.
      if (!project.listening.some(({ channel_id }) => channel_id === channel._id)) {
        const entry = { id: crypto.randomUUID(), channel_id: channel._id };
        tables.projects.patch(project.id, { listening: [...project.listening, entry] });
        tellProject(backend, project.id);
      }
      return `You hear #${channel.name} now.`;
    },
  }),

  share: botTool({
    text: 'Adds a file of your computer to this reply, for people to open. It also stands in the library.',
    input: z.object({ path: z.string().min(1) }),
    arg: ({ path }) => path,
    async run({ path }, at) {
      const { backend, bot, replyId } = at;
      const project = projectAt(at);
      const place = toPath(path);
      const own = filesAt(at).get(place);
      // The bot's own file wins over a copied one at the same path.
      const bytes = own ? bytesOf(own) : await readCopied(at, place);
      if (!bytes) throw notFound('file');
      // '/out/Plan.PDF' gives the name 'Plan.PDF' and, by 'pdf', the type application/pdf. Without
      // a dot the whole name is looked up, so 'Makefile' becomes plain text.
      const name = place.slice(place.lastIndexOf('/') + 1);
      const type = TYPES[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'text/plain';
      const upload = await storeUpload(backend, { name, type, owner_id: bot.id, bytes });
      // Storing takes time. If the turn was stopped meanwhile, the file must not appear in the
      // reply any more.
      at.signal.throwIfAborted();
      // The upload's row and the message that refers to it are written together. The message's
      // files are read here, after the waiting, so that one added in the meantime isn't lost.
      backend.records.together(() => {
        backend.tables.uploads.set(upload.key, upload);
        const { files = [] } = backend.tables.messages.get(replyId) ?? {};
        change(backend, replyId, { files: [...files, messageFile(upload, { name })] });
        tellProject(backend, project.id);
      });
      return 'Shared';
    },
  }),
};

/**
 * Keys are lower case, as the ending is lowered before the lookup. Whatever isn't listed goes out
 * as plain text.
 */
const TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  pdf: 'application/pdf',
  csv: 'text/csv',
  md: 'text/markdown',
  json: 'application/json',
  zip: 'application/zip',
};

/**
 * Takes an exact id or a name in any case, with or without '#': '#General' finds 'general'. It
 * must be on the bot's own server and visible to whoever asks, since the bot may not hear more
 * than they can.
 */
function channelToHear(at: ToolCall, project: ProjectRow, named: string): ChannelRow {
  const { backend, asker, bot } = at;
  const { tables } = backend;
  requireAsked(at);
  const wanted = named.replace(/^#/, '').toLowerCase();
  const channel = tables.channels.find(
    (one) =>
      one.server_id === bot.room &&
      (one._id === named || one.name.toLowerCase() === wanted) &&
      seesChannel(tables, one, asker._id),
  );
  // A channel that the asker can't see gets the same answer as one that doesn't exist, so the
  // reply gives nothing away. The project's own channel is refused too.
  if (!channel || channel._id === project.id) throw notFound('channel');
  // What is said there shows here.
  if (!mayTell(tables, project.id, channel._id)) {
    throw forbidden(`Not everybody in this project can read #${channel.name}.`);
  }
  return channel;
}

/** What a coordinator is plainly told to do. */
const wishOf = ({ bot, text }: ToolCall) =>
  bot.worker === 'coordinator' ? readWish(wordsFor(bot.name, text)) : undefined;

/** Who plainly asks for a thread gets one without another question. */
function isAskedToStart(at: ToolCall): boolean {
  // One plain request covers one thread. Once this reply holds a team_start step, the next start
  // needs approval, so 'start a bot' can't turn into five.
  const hasStarted = at.reply
    .read()
    .parts.some((part) => part.type === 'step' && part.tool === 'team_start' && part.arg);
  return !hasStarted && wishOf(at)?.kind === 'start';
}

/** That of the bot, where whoever asks it may change things. */
export function projectAt({ backend: { tables }, bot, asker }: ToolCall): ProjectRow {
  const project = tables.projects.get(bot.channel_id);
  if (!project) throw new Refusal(404, 'NO_PROJECT', 'You work for no project.');
  // The bot has no rights of its own here: what counts is whether the person it works for may edit
  // the project.
  if (!mayEdit(tables, asker._id, project.id)) {
    throw forbidden(`${authorName(tables, asker._id)} can't change things in this project.`);
  }
  return project;
}

/** What people say to each other begins no work. */
function requireAsked({ backend, bot, replyId }: ToolCall) {
  if (!hasOverheard(backend, bot, replyId)) return;
  throw forbidden(
    'You have only overheard this: nobody has asked you. Make it a suggestion, which people can start.',
  );
}

/**
 * Only tickets can be found by key here. The key of a question or suggestion is answered with 'not
 * found'.
 */
function ticketNamed({ backend }: ToolCall, { id }: ProjectRow, named: string): WorkRecord {
  const ticket = recordsOf(backend.tables, id).find(
    (record) => record.kind === 'goal' && record.key === named,
  );
  if (!ticket) throw notFound('ticket');
  return ticket;
}

type Fields = Pick<WorkRecord, 'kind'> & Partial<WorkRecord>;

function makeRecord({ backend, bot }: ToolCall, { id }: ProjectRow, fields: Fields): WorkRecord {
  const { title: called, kind } = fields;
  // A worker's question is tied to the step it is at, so planOf can count that step as done once
  // it is answered. The coordinator has no worker row, and its questions carry no step.
  const step = kind === 'decision' ? backend.tables.workers.get(bot.id)?.step : undefined;
  if (!called) throw new Refusal(400, 'NO_TITLE', 'Something new needs a title.');
  // What follows `fields` overrides it. A question sent with status 'done' is still stored as
  // 'pending', and group and author are always those of the calling bot. Tickets keep the status
  // they were given.
  return addRecord(backend, {
    ...fields,
    ...(kind !== 'goal' && { status: 'pending' }),
    ...(step && { step }),
    title: called,
    group_id: id,
    by: bot.id,
  });
}

/** Starts a bot on a ticket, which is then its own. */
export function beginThread(
  { backend, bot }: Pick<ToolCall, 'backend' | 'bot'>,
  project: ProjectRow,
  ticket: WorkRecord,
  askerId: string,
) {
  // One more than the bot that hands it on: from a bot at 2, the new one stands at 3.
  const hops = hopsOf(backend.tables, bot.id) + 1;
  const { bot_id } = startWorker(backend, project, ticket, { askerId, hops });
  // The worker has to exist first, because its bot id becomes the owner. Owner and status are what
  // isOnTicket looks at; with the ticket left to somebody else, the new bot would count as idle.
  editTicket(backend, ticket, { owner: bot_id, status: 'in_progress' }, bot.id);
}

/** When somebody else has last changed what it says. */
const wordsChangedAt = ({ changes = [] }: WorkRecord, botId: string): number =>
  changes.findLast(({ field, by }) => by !== botId && (field === 'title' || field === 'detail'))
    ?.at ?? 0;

/**
 * Besides building the text, this notes that the bot has read the record as of the last change of
 * words by somebody else, or 0 if there was none. Call it only where the result really goes to the
 * bot, or a later edit could overwrite words it never saw.
 */
function describe(at: ToolCall, record: WorkRecord): string {
  const { tables } = at.backend;
  noteRead(at, record.id, wordsChangedAt(record, at.bot.id));
  const { key: named, kind, title: called, status, owner, detail: words, responses } = record;
  // Owner, detail and answers are left out when empty, which keeps the text for the model short.
  return JSON.stringify({
    key: named,
    kind: kind === 'goal' ? 'ticket' : kind,
    title: called,
    status,
    ...(owner && { owner: authorName(tables, owner) }),
    ...(words && { detail: words }),
    ...(responses.length && { answers: responses.map(({ text }) => text) }),
  });
}
