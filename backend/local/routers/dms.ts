/*
 * Keeps the conversations outside servers: pairs, groups and chats with a bot. They are rows in
 * one table, told apart by group and bot_id, and dmRecord turns a row into what the caller sees of
 * it. Whoever is to be added must first pass requireCompany, and changes to a group first pass
 * requireGroup; only then is the table written, and the people concerned are told after that.
 */
import { setRead } from '#backend/local/messages/reads.ts';
import { createAcquaintance, mayNotWrite } from '#backend/local/people/acquaintance.ts';
import { conversationName, tellConversation } from '#backend/local/people/conversations.ts';
import { authorName, bareRecord } from '#backend/local/people/people.ts';
import { removePlaces } from '#backend/local/servers/removal.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Account, Conversation } from '#backend/local/storage/rows.ts';
import { GROUP_SIZE } from '#backend/procedures/dms.ts';
import type { DmRecord } from '#backend/records/dm.ts';
import { markOf } from '#backend/records/mark.ts';
import type { PersonRecord } from '#backend/records/person.ts';

export const dms: Router<'dms'> = {
  /** Where somebody wrote last comes first, what was put aside last. */
  list(_, call) {
    const { me, tables } = call;
    const { look } = createAcquaintance(call);
    // Zero for a conversation without messages, which sorts it behind the others and counts as
    // false in the filter below.
    const newest = (id: string) => tables.messages.in(id).at(-1)?.created_at ?? 0;
    return tables.conversations
      .filter(({ people, setup }) => people.includes(me._id) && !setup)
      .filter(({ _id, unseen_by }) => unseen_by !== me._id || newest(_id))
      .sort(
        (a, b) =>
          Number(a.archived ?? false) - Number(b.archived ?? false) ||
          newest(b._id) - newest(a._id),
      )
      .map((conversation) => dmRecord(call, look, conversation));
  },

  people(_, call) {
    const { look, mayWriteTo } = createAcquaintance(call);
    return call.tables.accounts.filter(mayWriteTo).map(look);
  },

  open({ userId }, call) {
    const { me, tables } = call;
    if (!tables.accounts.has(userId) || userId === me._id) throw notFound('person');
    // An existing pair is handed back without asking whether the two may still write;
    // requireCompany guards only a new one.
    const held = tables.conversations.find(
      ({ people, group }) => !group && people.includes(me._id) && people.includes(userId),
    );
    // Opening it from this side ends the hiding, so that it shows in the caller's list even while
    // empty.
    if (held?.unseen_by === me._id) {
      tables.conversations.patch(held._id, { unseen_by: undefined });
      tellConversation(call, [me._id]);
    }
    if (held) return held._id;
    requireCompany(call, [userId]);
    return begin(call, { people: [me._id, userId], unseen_by: userId });
  },

  createGroup({ userIds, name = '' }, call) {
    const others = newcomers(userIds, [call.me._id]);
    requireCompany(call, others);
    return begin(call, { people: [call.me._id, ...others], group: { name, mark: null } });
  },

  addToGroup({ dmId, userIds }, call) {
    const { people } = requireGroup(call, dmId);
    const others = newcomers(userIds, people);
    requireCompany(call, others);
    const { tables } = call;
    tables.conversations.patch(dmId, { people: [...people, ...others] });
    tellConversation(call, [...people, ...others]);
    // They see what was said before, but didn't miss it.
    const newest = tables.messages.in(dmId).at(-1);
    if (newest) for (const id of others) setRead(call, id, dmId, newest.created_at);
  },

  renameGroup({ dmId, name }, call) {
    const { people, group } = requireGroup(call, dmId);
    call.tables.conversations.patch(dmId, { group: { ...group, name } });
    tellConversation(call, people);
  },

  setGroupMark({ dmId, icon, color }, call) {
    const { people, group } = requireGroup(call, dmId);
    const mark = markOf({ icon, color });
    call.tables.conversations.patch(dmId, { group: { ...group, mark } });
    tellConversation(call, people);
  },

  archive({ dmId }, call) {
    const { me, tables } = call;
    const conversation = tables.conversations.get(dmId);
    // Only chats with a bot can be put aside. The same call brings one back, since it flips the
    // flag.
    if (!conversation?.bot_id || !conversation.people.includes(me._id)) {
      throw notFound('conversation');
    }
    tables.conversations.patch(dmId, { archived: !conversation.archived });
    tellConversation(call, [me._id]);
  },

  leaveGroup({ dmId }, call) {
    const { people } = requireGroup(call, dmId);
    const left = people.filter((id) => id !== call.me._id);
    // When the last person goes, the conversation itself is removed rather than kept without
    // people.
    if (left.length) call.tables.conversations.patch(dmId, { people: left });
    else removePlaces(call, [dmId]);
    // This is the old list, so that whoever left is told as well.
    tellConversation(call, people);
  },
};

function dmRecord(
  { me, tables }: Call,
  look: (account: Account) => PersonRecord,
  conversation: Conversation,
): DmRecord {
  const { _id: id, people, group, bot_id, archived = false } = conversation;
  // The partner here is the bot from bot_id, so people isn't looked at; if the bot is gone from
  // the table, its face is just undefined.
  if (bot_id) {
    const name = authorName(tables, bot_id);
    const partner = { id: bot_id, name, face: tables.bots.get(bot_id)?.face };
    return { id, user: bareRecord(bot_id, name), bot: true, with: partner, archived, mark: null };
  }
  // People whose account is gone stay in the list as bare records, so a group keeps its full
  // number.
  const records = people.map((personId) => {
    const account = tables.accounts.get(personId);
    return account ? look(account) : bareRecord(personId);
  });
  if (group) {
    const name = conversationName(tables, conversation, me._id);
    const user = bareRecord(id, name);
    return {
      id,
      user,
      group: { members: records, name: group.name },
      archived: false,
      mark: group.mark,
    };
  }
  // In a pair the record shows the other one; the bare record is for a row that holds nobody else.
  const user = records.find((person) => person.id !== me._id) ?? bareRecord(id);
  return { id, user, archived: false, mark: null };
}

function begin(call: Call, fields: Omit<Conversation, '_id'>): string {
  const _id = crypto.randomUUID();
  call.tables.conversations.set(_id, { _id, ...fields });
  tellConversation(call, fields.people);
  return _id;
}

/** Each once, without those who are there, and no more than fit in. */
function newcomers(userIds: string[], people: string[]): string[] {
  // Doubles and present members are dropped before counting, so naming them again can't fill up
  // the group.
  const others = [...new Set(userIds)].filter((id) => !people.includes(id));
  if (people.length + others.length > GROUP_SIZE) {
    throw new Refusal(400, 'GROUP_FULL', `A group holds ${GROUP_SIZE} people at most.`);
  }
  return others;
}

/**
 * Stops at the first person who can't be written to. Callers run it before they store anything, so
 * a refused list changes nothing. A missing account gets the same refusal as one that the caller
 * may not write to.
 */
function requireCompany(call: Call, ids: string[]) {
  const { mayWriteTo } = createAcquaintance(call);
  for (const id of ids) {
    const account = call.tables.accounts.get(id);
    if (!account || !mayWriteTo(account)) throw mayNotWrite();
  }
}

function requireGroup({ me, tables }: Call, id: string) {
  const conversation = tables.conversations.get(id);
  // An outsider gets the same answer as for a group that doesn't exist.
  if (!conversation?.group || !conversation.people.includes(me._id)) throw notFound('group');
  return { people: conversation.people, group: conversation.group };
}
