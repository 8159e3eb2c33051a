/*
 * Answers what people ask of projects: reading them, saving tickets, answering questions, taking
 * up suggestions and putting cards on threads. Rights in the group or server are checked before a
 * record is looked up, and versions keep one person's change from covering another's. Several
 * calls also set bots to work: a saved ticket through followTicket, an answer through wakeWorker
 * or a turn left for the coordinator, a suggestion through beginThread.
 */
import { changeThread } from '#backend/local/messages/threads.ts';
import { authorName } from '#backend/local/people/people.ts';
import { createProject } from '#backend/local/projects/create-project.ts';
import { makeProject } from '#backend/local/projects/make-project.ts';
import { readBoard, readProject } from '#backend/local/projects/read-project.ts';
import { mayEdit, requireGroup, requireProject } from '#backend/local/projects/rights.ts';
import { followTicket, wakeWorker } from '#backend/local/projects/start-worker.ts';
import type { ProjectRow, WorkRecord } from '#backend/local/projects/tables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { beginThread } from '#backend/local/projects/tools.ts';
import {
  addRecord,
  editTicket,
  patchRecord,
  projectRecord,
  recordsOf,
} from '#backend/local/projects/work-records.ts';
import { newChannel } from '#backend/local/servers/membership.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  audiencesOf,
  permissionsOf,
  requireServer,
  requireVoice,
  seesChannel,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { whyClosed } from '#backend/records/project.ts';

const changed = (what: string) =>
  new Refusal(409, 'RECORD_CHANGED', `Somebody has changed this ${what} meanwhile.`);

export const projectProcedures: Router<'projects'> = {
  audiences: (_, { me, tables }) => audiencesOf(tables, me),

  // A group that is no project yet gives null, and initialize can make it one.
  get({ groupId }, call) {
    requireGroup(call, groupId);
    const project = call.tables.projects.get(groupId);
    return project ? readProject(call, project) : null;
  },

  create: createProject,

  initialize({ groupId, purpose }, call) {
    const channel = requireGroup(call, groupId);
    requireVoice(call, channel.server_id);
    const { tables, me } = call;
    if (!mayEdit(tables, me._id, groupId)) throw forbidden();
    // Where there is a project already, it stays as it is and the new purpose is not used, so
    // asking twice does no harm.
    if (!tables.projects.has(groupId)) makeProject(call, channel, { purpose, byId: me._id });
  },

  save({ groupId, recordKey, version, messageId, owner, ...fields }, call) {
    requireProject(call, groupId);
    const { tables, me } = call;
    if (owner) requireAssignee(call, groupId, owner);
    // The version decides between changing a ticket and adding one. The row is fetched before the
    // change, to compare owner and status with afterwards.
    const before = version ? recordsOf(tables, groupId).find(isCalled(recordKey)) : undefined;
    const ticket = version
      ? changeTicket(call, { groupId, recordKey, version }, { ...fields, owner })
      : addRecord(call, {
          ...fields,
          ...(owner && { owner }),
          ...(messageId && { messageId }),
          group_id: groupId,
          key: recordKey,
          kind: 'goal',
          by: me._id,
        });
    // A new title alone leaves both equal, and nobody is set to work. A new ticket has no row
    // before it, so its status counts as changed.
    const isGiven = before?.owner !== ticket.owner || before?.status !== ticket.status;
    if (isGiven) followTicket(call, ticket, before, me._id);
    // Read again, since followTicket may have written to the row after ticket was returned.
    return projectRecord(tables.work.get(ticket.id) ?? ticket);
  },

  answer({ groupId, recordId, text, version }, call) {
    const { coordinator_id, turn } = requireProject(call, groupId);
    const { tables, me, now } = call;
    const question = requireRecord(call, groupId, recordId, 'decision');
    // Checked before the version, so whoever answers too late learns why the question is closed,
    // and not merely that it has changed.
    if (question.status !== 'pending') {
      throw new Refusal(409, 'ANSWERED', whyClosed(question));
    }
    if (question.version !== version) throw changed('question');
    const answer = { by: me._id, by_name: authorName(tables, me._id), text, at: now() };
    patchRecord(call, recordId, {
      status: 'answered',
      responses: [...question.responses, answer],
    });
    // question.by is the bot that asked. A worker is woken right away, while for the coordinator
    // the answer waits in the project's turn.
    const worker = tables.workers.get(question.by);
    if (worker) wakeWorker(call, worker, me._id);
    if (question.by !== coordinator_id) return;
    const order = `You asked: ${question.title}\nThe answer: ${text}`;
    // It may still be busy, and hears then of all that was answered meanwhile.
    const orders = turn ? `${turn.text}\n\n${order}` : order;
    // Two answers given while a turn is still there end up in it one below the other. asker_id
    // becomes the person who answered last.
    tables.projects.patch(groupId, { turn: { asker_id: me._id, text: orders } });
  },

  suggestions({ groupId, ids, start }, call) {
    const project = requireProject(call, groupId);
    const bot = call.tables.bots.get(project.coordinator_id);
    for (const id of new Set(ids)) {
      const { title, detail, status } = requireRecord(call, groupId, id, 'suggestion');
      // Somebody else was faster.
      if (status !== 'pending') continue;
      patchRecord(call, id, { status: start ? 'started' : 'dismissed' });
      if (!start || !bot) continue;
      // The ticket is written as the coordinator's, but its thread is begun for the person who
      // chose the suggestion.
      const ticket = addRecord(call, {
        group_id: groupId,
        kind: 'goal',
        title,
        detail,
        by: bot.id,
      });
      beginThread({ backend: call, bot }, project, ticket, call.me._id);
    }
  },

  stopListening({ groupId, id }, call) {
    const { listening } = requireProject(call, groupId);
    // An id that is no longer in the list changes nothing, so stopping twice is no error.
    changeProject(call, groupId, { listening: listening.filter((one) => one.id !== id) });
  },

  board({ serverId }, call) {
    requireServer(call.tables, call.me, serverId);
    return readBoard(call, serverId);
  },

  threadCard({ groupId, threadId, recordId }, call) {
    requireProject(call, groupId);
    // The thread has to stand in this very group, or a card could be put on one that the caller's
    // rights here say nothing about.
    if (call.tables.threads.get(threadId)?.parent_id !== groupId) throw notFound('thread');
    if (recordId) requireRecord(call, groupId, recordId, 'goal');
    // Without a recordId, the thread is left with no card.
    changeThread(call, threadId, { card: recordId ?? undefined });
    tellProject(call, groupId);
  },

  serverCards({ serverId }, call) {
    const { tables, me } = call;
    const server = requireServer(tables, me, serverId);
    if (!permissionsOf(server, me._id).includes('can_ask_bots')) throw forbidden();
    // A server has one channel for cards, made on the first request and found by its bot_cards
    // flag from then on. It is made in the owner's name, whoever asks first.
    const held = tables.channels.find((one) => one.server_id === serverId && one.bot_cards);
    if (held) return { groupId: held._id };
    const kind = { type: 'text', bot_project: true, bot_cards: true } as const;
    const channel = newChannel(call, server, { name: 'Cards', ...kind });
    makeProject(call, channel, { purpose: 'Cards without a project', byId: server.owner_id });
    return { groupId: channel._id };
  },
};

const isCalled = (named: string) => (record: WorkRecord) => record.key === named;

function changeTicket(
  call: Call,
  { groupId, recordKey, version }: { groupId: string; recordKey: string; version: number },
  edit: Parameters<typeof editTicket>[2],
): WorkRecord {
  const ticket = recordsOf(call.tables, groupId).find(isCalled(recordKey));
  // Questions and suggestions have keys in the same list, so a key that names one of them is
  // refused as no ticket.
  if (ticket?.kind !== 'goal') throw notFound('ticket');
  if (ticket.version !== version) throw changed('ticket');
  return editTicket(call, ticket, edit, call.me._id);
}

/**
 * Writes the given fields and tells of it in one step. The group procedures change their projects
 * through this too, so a bare patch would leave out the telling.
 */
export function changeProject(call: Call, groupId: string, fields: Partial<ProjectRow>) {
  call.tables.projects.patch(groupId, fields);
  tellProject(call, groupId);
}

function requireRecord(
  { tables }: Call,
  groupId: string,
  id: string,
  kind: WorkRecord['kind'],
): WorkRecord {
  const record = tables.work.get(id);
  // A record of another group or kind is refused as if it weren't there, so an id from elsewhere
  // gives nothing away.
  if (record?.group_id !== groupId || record.kind !== kind) {
    throw notFound(kind === 'decision' ? 'question' : kind === 'goal' ? 'ticket' : 'suggestion');
  }
  return record;
}

/** People who can read there, and the project's own bots. */
function requireAssignee({ tables }: Call, groupId: string, id: string) {
  // Bots are known by the project's coordinator_id or by a worker row of this group; one from
  // another project isn't. Any other id has to see the channel.
  const channel = tables.channels.get(groupId);
  const isBot =
    tables.projects.get(groupId)?.coordinator_id === id ||
    tables.workers.get(id)?.group_id === groupId;
  if (!isBot && !(channel && seesChannel(tables, channel, id))) throw notFound('person');
}
