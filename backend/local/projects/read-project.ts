/** A project as one of those who see it. */

import { readRepositories, withStanding } from '#backend/local/github/project-repositories.ts';
import { unreadIn } from '#backend/local/messages/reads.ts';
import { readMemory } from '#backend/local/projects/memory.ts';
import { readSettings } from '#backend/local/projects/read-settings.ts';
import { mayEdit, mayManage, mayRunWork } from '#backend/local/projects/rights.ts';
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import { teamOf } from '#backend/local/projects/team.ts';
import { projectRecord, recordsOf } from '#backend/local/projects/work-records.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { seesChannel } from '#backend/local/shared/rights.ts';
import type { ChannelRow, Thread } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { CardGroup, Project, ProjectThread } from '#backend/records/project.ts';
import { linkToChannel } from '#common/texts/chat-dialect/channel-link.ts';

/** What the cards show of a project. */
const ON_CARDS = ['goal', 'decision', 'pull_request'];

/**
 * Puts the project together afresh from the tables for the person who calls. The rights, the
 * unread marks and the listening channels depend on that person, so the result must not be handed
 * on to somebody else.
 */
export function readProject(call: Call, row: ProjectRow): Project {
  const { tables, me } = call;
  const { id, purpose, coordinator_id, paused, tags, listening } = row;
  const server_id = tables.channels.get(id)?.server_id ?? '';
  return {
    initialized: true,
    canEdit: mayEdit(tables, me._id, id),
    canManage: mayManage(tables, me._id, id),
    canRunWork: mayRunWork(tables, me._id, id),
    paused,
    purpose,
    coordinatorId: coordinator_id,
    team: teamOf(call, row),
    threads: threadsIn(tables, row, me._id),
    records: recordsOf(tables, id).map(projectRecord).map(withStanding(tables, id)),
    tagCatalog: tags,
    ...readRepositories(tables, id),
    ...readSettings(call, row),
    memoryFiles: readMemory(tables, id),
    serverId: server_id,
    listening: listening.flatMap(({ id: listenId, channel_id }) => {
      // Drops an entry whose channel is gone or hidden from this person, so that its name isn't
      // given away. Two people can therefore see lists of different length for one project.
      const channel = tables.channels.get(channel_id);
      const isKnown = channel && seesChannel(tables, channel, me._id);
      return isKnown ? [{ id: listenId, channel: channel.name }] : [];
    }),
  };
}

/** The server's cards, of all projects that the person sees. */
export function readBoard(call: Call, serverId: string): CardGroup[] {
  // Archived channels and those the person can't see are sorted out before any card is built. An
  // archived project is missing here although readProject would still return it.
  const { tables, me } = call;
  return tables.channels
    .filter((channel) => channel.server_id === serverId && !channel.bot_archived)
    .filter((channel) => seesChannel(tables, channel, me._id))
    .flatMap((channel) => {
      // A project has the id of its channel, so this lookup also sorts out the channels that have
      // no project.
      const project = tables.projects.get(channel._id);
      return project ? [cardGroup(call, project, channel)] : [];
    });
}

/**
 * Builds a smaller view than readProject, but with the same helpers for team, threads and records,
 * so the board and the open project agree on statuses. Records are filtered by kind before they
 * are converted.
 */
function cardGroup(call: Call, project: ProjectRow, channel: ChannelRow): CardGroup {
  const { tables, me } = call;
  const { _id, server_id, name, bot_cards } = channel;
  // A channel with bot_cards is shown as loose cards with an empty name. The private key is
  // present only when it is true.
  return {
    groupId: _id,
    name: bot_cards ? '' : name,
    url: linkToChannel(server_id, _id),
    loose: !!bot_cards,
    ...(channel.private && { private: true }),
    canEdit: mayEdit(tables, me._id, _id),
    records: recordsOf(tables, _id)
      .filter(({ kind }) => ON_CARDS.includes(kind))
      .map(projectRecord)
      .map(withStanding(tables, _id)),
    team: teamOf(call, project),
    threads: threadsIn(tables, project, me._id),
    paused: project.paused,
  };
}

/**
 * Takes the threads whose parent is the project's channel, archived ones included; each carries
 * its own archived flag.
 */
const threadsIn = (tables: Tables, { id }: ProjectRow, personId: string): ProjectThread[] =>
  tables.threads
    .filter(({ parent_id }) => parent_id === id)
    .map((thread) => threadIn(tables, thread, personId));

function threadIn(tables: Tables, thread: Thread, personId: string): ProjectThread {
  const { _id, name, parent_id, archived, pinned = false, card } = thread;
  // Removed messages count neither for the files nor for the time of the last message.
  const rows = tables.messages.in(_id).filter(({ removed_at }) => !removed_at);
  // Adds up the files of the remaining messages: three messages with 2, 0 and 1 files give 3.
  const files = rows.reduce((sum, row) => sum + row.files.length, 0);
  const lastAt = rows.at(-1)?.created_at;
  // Leaves out keys that have nothing to say: a thread without files has no files key, not a 0.
  // The time is compared with undefined, so it is missing only when the thread has no messages
  // left.
  return {
    id: _id,
    name,
    url: linkToChannel(tables.channels.get(parent_id)?.server_id ?? '', parent_id, _id),
    parentId: parent_id,
    archived,
    unread: unreadIn(tables, personId, _id) !== undefined,
    pinned,
    ...(files && { files }),
    ...(card && { card }),
    ...(lastAt !== undefined && { lastAt }),
  };
}
