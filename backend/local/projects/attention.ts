/** What waits for somebody in the projects that they can see. */
import { steers } from '#backend/local/bots/bot-rights.ts';
import { authorName } from '#backend/local/people/people.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { memberOf, seesChannel } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { AttentionItem, AttentionSource } from '#backend/records/project.ts';

/**
 * `seen` is left out because it differs per person and is only worked out when the list is
 * answered. `source` is required here, since `attention` needs its room and `attentionOpen` hands
 * it out.
 */
type Waiting = Omit<AttentionItem, 'seen'> & { source: AttentionSource };

/**
 * Nothing is stored about what waits: the list is worked out from the tables on each call, newest
 * first. Listing, opening and marking as seen all go through here, so nobody can open or mark what
 * they wouldn't be shown.
 */
function waitingFor(call: Call): Waiting[] {
  const { tables, me } = call;
  const open = tables.projects.filter(({ id, paused }) => {
    const channel = tables.channels.get(id);
    // One that was put away asks for nobody, until its bots are sent on.
    const rests = channel?.bot_archived && paused;
    return channel && !rests && seesChannel(tables, channel, me._id);
  });
  // Holds every visible project, also those where the person may not edit. Questions and failures
  // need the value to be true, while approvals only need the key and leave the right to `steers`.
  // Dropping the false entries would hide approvals.
  const ids = new Map(open.map(({ id }) => [id, mayEdit(tables, me._id, id)]));
  return [...questions(call, ids), ...approvals(call, ids), ...failures(call, ids)].sort(
    (a, b) => b.at - a.at,
  );
}

/** By project, with whether the person may answer there. */
type Open = ReadonlyMap<string, boolean>;

const placed = ({ tables }: Call, groupId: string) => {
  const { name = '', server_id: room = '' } = tables.channels.get(groupId) ?? {};
  return { project: name, room };
};

/**
 * The version is the generation, so a question that was seen at version 2 counts as unseen again
 * at version 3.
 */
const questions = (call: Call, open: Open): Waiting[] =>
  call.tables.work
    .filter(
      ({ kind, status, group_id }) =>
        kind === 'decision' && status === 'pending' && open.get(group_id),
    )
    .map(({ id, version, title, by, at, group_id: groupId }) => {
      const { project, room } = placed(call, groupId);
      return {
        subject: `question:${id}`,
        generation: version,
        kind: 'question',
        project,
        reason: `${authorName(call.tables, by)} asks: ${title}`,
        at,
        source: { kind: 'question', room, groupId, recordId: id },
      };
    });

/** Pull requests that can't be merged as they are, for those who can do something about it. */
const failures = (call: Call, open: Open): Waiting[] =>
  call.tables.work
    .filter(({ kind, group_id }) => kind === 'pull_request' && !!open.get(group_id))
    .flatMap(({ id, status, title, url = '', group_id: groupId }) => {
      const failed = call.tables.pulls.get(url)?.failed;
      if (status !== 'open' || !failed) return [];
      const { project, room } = placed(call, groupId);
      // Twelve hex digits are 48 bits, which a number holds exactly, whereas a whole commit hash
      // would be rounded. A head that begins with 00000000001f gives 31.
      return {
        subject: `pr_failure:${id}`,
        // A new commit is looked at anew.
        generation: Number.parseInt(failed.head.slice(0, 12), 16),
        kind: 'pr_failure' as const,
        project,
        reason: `Checks failed: ${title}`,
        at: failed.at,
        source: { kind: 'pr_failure' as const, room, groupId, recordId: id },
      };
    });

/**
 * Starts from the unfinished messages instead of the projects, and one message can give several
 * items, one for each step that waits.
 */
function approvals(call: Call, open: Open): Waiting[] {
  const { tables } = call;
  return [...tables.messages.unfinished].flatMap((id) => {
    const row = tables.messages.get(id);
    // A message in a thread belongs to the thread's parent, any other to the channel it stands in.
    const groupId = tables.threads.get(row?.channel_id ?? '')?.parent_id ?? row?.channel_id ?? '';
    if (!isReply(row) || !open.has(groupId) || !steers(call, row, 'can_approve_steps')) return [];
    return row.data.parts.flatMap((part): Waiting[] => {
      if (part.type !== 'approval' || part.status !== 'pending') return [];
      const { project, room } = placed(call, groupId);
      // The generation can stay 1 because the subject already names the message and the part:
      // another step has another subject.
      return [
        {
          subject: `approval:${id}:${part.key}`,
          generation: 1,
          kind: 'approval',
          project,
          reason: `${authorName(tables, row.author_id)} wants to: ${part.what}`,
          at: row.created_at,
          source: { kind: 'approval', room, groupId, channelId: row.channel_id, messageId: id },
        },
      ];
    });
  });
}

const isReply = (row: MessageRow | undefined): row is MessageRow & { kind: 'bot' } =>
  row?.kind === 'bot' && !row.removed_at;

/**
 * Both must match. An item listed before its question or commit changed is no longer found under
 * its old generation.
 */
const find = (call: Call, { subject, generation }: Pick<Waiting, 'subject' | 'generation'>) =>
  waitingFor(call).find((item) => item.subject === subject && item.generation === generation);

export const attention: Router<'projects'> = {
  attention({ limit, before = Number.POSITIVE_INFINITY }, call) {
    const { me, tables } = call;
    // `before` is exclusive. With 25 items left and a limit of 20, the answer has 20 and `more` is
    // true.
    const all = waitingFor(call).filter(({ at }) => at < before);
    const items = all.slice(0, limit).map(({ source, ...item }) => {
      const seen = tables.attended.get(`${me._id}/${item.subject}`)?.generation;
      // What was there before somebody came isn't new to them.
      const joined = memberOf(tables.servers.get(source.room), me._id)?.joined ?? 0;
      // Somebody without a join time counts as joined at 0, so for them only the stored mark
      // decides.
      return { ...item, seen: seen === item.generation || item.at <= joined };
    });
    return { items, more: all.length > limit };
  },

  attentionOpen: (item, call) => find(call, item)?.source ?? null,

  attentionSeen(item, call) {
    // Checked before the write, so no mark is kept for something that is settled, changed or out
    // of the person's sight.
    if (!find(call, item)) throw notFound('item');
    const { me, tables, hub } = call;
    tables.attended.set(`${me._id}/${item.subject}`, { generation: item.generation });
    hub.fire(`attention:user:${me._id}`);
  },
};
