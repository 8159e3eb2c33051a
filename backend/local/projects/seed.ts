/** Brings the workshop its projects, as if people and bots had been at them for a while. */
import { PEOPLE, type Resident } from '#backend/local/community/people.ts';
import { post } from '#backend/local/messages/posting.ts';
import { startPost } from '#backend/local/messages/threads.ts';
import {
  FIRST_PROJECT,
  type FirstTicket,
  type FirstWorker,
  LOOSE,
  REPAIR_CAFE,
  SAID,
  TAGS,
  WINTER,
} from '#backend/local/projects/first-projects.ts';
import { makeProject } from '#backend/local/projects/make-project.ts';
import { stepsOf } from '#backend/local/projects/steps.ts';
import type { ProjectRow, WorkRecord } from '#backend/local/projects/tables.ts';
import { addRecord, recordsOf } from '#backend/local/projects/work-records.ts';
import { newChannel } from '#backend/local/servers/membership.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { messageFile, storeUpload } from '#backend/local/shared/uploads.ts';
import type { ServerRow, Upload } from '#backend/local/storage/rows.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';

/**
 * The seed data counts ages in hours while rows hold milliseconds: an `ago` of 2 lies 7,200,000 ms
 * back.
 */
const HOUR_MS = 3_600_000;

type Founding = {
  backend: Backend;
  ids: Record<Resident, string>;
  /** By their names. */
  files: ReadonlyMap<string, Upload>;
};

/**
 * Storing files is asynchronous, while the callback given to `save` is not, so the files are
 * stored first and the projects are then written in one go. If the server or one of the residents
 * is missing, `save` still runs but writes nothing.
 */
export async function seedProjects(backend: Backend, save: (write: () => void) => void) {
  const { tables } = backend;
  const server = tables.servers.find(({ for_everybody }) => for_everybody);
  // The cast hides that an account may not be found. `isThere` checks for that, so the functions
  // below can take each id as given.
  const ids = Object.fromEntries(
    Object.entries(PEOPLE).map(([name, { display }]) => [
      name,
      tables.accounts.find((one) => one.resident && one.display === display)?._id,
    ]),
  ) as Founding['ids'];
  const isThere = server && Object.values(ids).every(Boolean);
  const files = isThere ? await storeFiles(backend) : new Map<string, Upload>();
  save(() => {
    if (isThere) foundProjects({ backend, ids, files }, server);
  });
}

/**
 * Files are keyed by name alone, since that is how a bot's `files` refer to them in `addWorker`.
 * Of two with the same name, the later one stays in the map.
 */
async function storeFiles(backend: Backend): Promise<Map<string, Upload>> {
  const named = REPAIR_CAFE.flatMap(({ bot }) => Object.entries(bot?.files ?? {}));
  const stored = await Promise.all(
    named.map(([name, text]) =>
      storeUpload(backend, {
        name,
        type: name.endsWith('.csv') ? 'text/csv' : 'text/markdown',
        owner_id: '',
        bytes: Buffer.from(text),
      }),
    ),
  );
  return new Map(stored.map((upload) => [upload.name, upload]));
}

function foundProjects(founding: Founding, server: ServerRow) {
  const { backend, ids } = founding;
  const { tables } = backend;
  // Makes the channel alone; `found` goes on to make a project of it.
  const group = (name: string, fields: object) =>
    newChannel(backend, server, { name, type: 'text', bot_project: true, ...fields });
  const found = (name: string, purpose: string, fields = {}) => {
    const channel = group(name, { topic: purpose, ...fields });
    return makeProject(backend, channel, { purpose, byId: ids.ines });
  };

  const cafe = found(
    FIRST_PROJECT,
    'Everybody brings one broken thing, and takes home a working one.',
  );
  const tags = Object.entries(TAGS).map(([id, label]) => ({ id, label, retired: false }));
  const general = tables.channels.find(
    ({ server_id, name }) => server_id === server._id && name === 'general',
  );
  tables.projects.patch(cafe.id, {
    tags: { version: 1, tags },
    listening: general ? [{ id: crypto.randomUUID(), channel_id: general._id }] : [],
  });
  addTickets(founding, cafe, REPAIR_CAFE);
  talk(founding, cafe);

  const winter = found('Warm in winter', 'No more gloves at the bench.', { bot_archived: true });
  addTickets(founding, winter, WINTER);
  tables.projects.patch(winter.id, { paused: true, rests: true, missed_since: backend.now() });
  addTickets(founding, found('Cards', 'Cards without a project', { bot_cards: true }), LOOSE);
  // Without `makeProject`, this stays a group of bots that isn't a project yet.
  group('Cold frame for the yard', { topic: 'Lettuce in February' });
}

function addTickets(founding: Founding, project: ProjectRow, tickets: FirstTicket[]) {
  const { backend, ids } = founding;
  const { tables, now } = backend;
  for (const {
    title,
    detail = '',
    status = 'open',
    owner,
    tags,
    part,
    ago,
    moved,
    bot,
  } of tickets) {
    // Read again for each ticket, because `part` names a parent by its title among those already
    // added. A parent therefore has to stand before its parts in the list, or they end up without
    // one.
    const others = recordsOf(tables, project.id);
    // With an `ago` of 5, the ticket dates from five hours back, and if it was `moved`, its status
    // changed four hours back.
    const at = now() - ago * HOUR_MS;
    const ticket = addRecord(backend, {
      group_id: project.id,
      kind: 'goal',
      by: project.coordinator_id,
      parentId: others.find((other) => other.title === part)?.id,
      ...{ title, detail, status, tags, at },
      ...(owner && { owner: ids[owner] }),
      ...(moved && {
        changes: [{ field: 'status', to: status, by: ids[moved], at: at + HOUR_MS }],
      }),
    });
    if (bot) addWorker(founding, project, ticket, bot);
  }
}

/**
 * Writes by hand what `startWorker` sets up for live work: a bot, its thread and its worker row.
 * Here everything is dated from the ticket, and the messages and reports of the work so far are
 * added.
 */
function addWorker(
  { backend, ids, files }: Founding,
  project: ProjectRow,
  ticket: WorkRecord,
  {
    name,
    done,
    said,
    failed,
    archived = false,
    asks,
    files: shared = {},
    reports = [],
  }: FirstWorker,
) {
  const { tables } = backend;
  const { title, at } = ticket;
  const bot_id = crypto.randomUUID();
  tables.bots.set(bot_id, {
    id: bot_id,
    name,
    room: tables.channels.get(project.id)?.server_id ?? '',
    channel_id: project.id,
    by_id: ids.ines,
    by: PEOPLE.ines.display,
    prompt: title,
    task: title,
    paused: false,
    teammate: true,
    worker: 'thread',
  });
  // The thread comes with an id reserved for its first message. The coordinator's post below has
  // to use that `starter_id`, as in `openThread`.
  const { _id: thread_id, starter_id } = startPost(backend, project.id, { title, at });
  tables.threads.patch(thread_id, { card: ticket.id, archived });
  // Replaces an owner that `addTickets` may have set from the list.
  tables.work.patch(ticket.id, { owner: bot_id });
  // Hours count from the ticket's own time, so 0 is the moment it was made. `more` is spread last
  // and can replace the defaults, as the failed turn does with `data`.
  const say = (author_id: string, text: string, hours: number, more = {}) =>
    post(backend, {
      channel_id: thread_id,
      author_id,
      created_at: at + hours * HOUR_MS,
      kind: 'bot',
      data: reply(text),
      ...more,
    });
  const words = [`**${title}**`, ticket.detail].filter(Boolean).join('\n\n');
  say(project.coordinator_id, words, 0, { _id: starter_id });
  for (const [index, text] of said.entries()) {
    const isLast = index === said.length - 1;
    // Files go with the last message only, so a bot that said nothing shares none. Names that
    // weren't stored are skipped.
    const uploads = isLast ? Object.keys(shared).flatMap((each) => files.get(each) ?? []) : [];
    for (const upload of uploads) tables.uploads.set(upload.key, { ...upload, owner_id: bot_id });
    const attached = uploads.map((upload) => messageFile(upload, { name: upload.name }));
    say(bot_id, text, index + 1, { files: attached });
  }
  // The error comes an hour after the last message. Its `request_id` is the ticket's id because
  // `takeOver` compares it with the worker's `ticket_id` when somebody has the turn tried again.
  if (failed) {
    const data: BotReply = { status: 'error', parts: [], error: failed };
    say(bot_id, '', said.length + 1, { data, request_id: ticket.id });
  }
  // The bot leads itself and, unlike after `startWorker`, doesn't want a turn. Steps are kept by
  // id and counted from the top: a `done` of 2 marks the first two that `stepsOf` finds in the
  // ticket.
  tables.workers.set(bot_id, {
    ...{ bot_id, group_id: project.id, thread_id, ticket_id: ticket.id, leader_id: bot_id },
    ...{ asker_id: ids.ines, wants: false, due_at: at },
    done: stepsOf(ticket)
      .slice(0, done)
      .map(({ id }) => id),
    failed: failed !== undefined,
  });

  // The shared fields come after `fields` and so win over them. Reports carry the time of the
  // bot's last message.
  const report = (fields: Pick<WorkRecord, 'kind' | 'title'> & Partial<WorkRecord>) =>
    addRecord(backend, {
      ...fields,
      group_id: project.id,
      by: bot_id,
      goalId: ticket.id,
      at: at + said.length * HOUR_MS,
    });
  if (asks) report({ ...asks, kind: 'decision', status: 'pending' });
  for (const { passed, ...fields } of reports) {
    const review = { by: project.coordinator_id, status: 'passed', at: at + 9 * HOUR_MS };
    // A review counts for one revision, so it takes over that of the report it belongs to.
    const reviews = passed ? [{ ...review, revision: fields.revision }] : [];
    report({ ...fields, reviews });
  }
}

/**
 * Lines with a `by` are plain messages from residents. The others are the coordinator's replies,
 * with one finished `team_start` step after the text for each entry in `started`.
 */
function talk({ backend, ids }: Founding, { id, coordinator_id }: ProjectRow) {
  for (const { by, ago, text, started = [] } of SAID) {
    const line = { channel_id: id, created_at: backend.now() - ago * HOUR_MS };
    if (by) {
      post(backend, { ...line, author_id: ids[by], text, kind: 'text', data: null });
      continue;
    }
    const steps = started.map((arg) => {
      return { type: 'step', tool: 'team_start', arg, status: 'done' } as const;
    });
    const data = { ...reply(text), parts: [...reply(text).parts, ...steps] };
    post(backend, { ...line, author_id: coordinator_id, kind: 'bot', data });
  }
}

const reply = (text: string): BotReply => ({ status: 'done', parts: [{ type: 'text', text }] });
