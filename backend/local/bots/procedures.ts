/*
 * Answers requests about the bots of a place: which are there, what happens to their replies, and
 * what written commands tell them. A request about a reply starts from its message id, which
 * requireReply turns into a row; a check of the caller's rights follows, and then pip or the row
 * itself is changed. Commands go another way: the place must be writable, the text is parsed, and
 * an existing bot is found by its name. Checks refuse by throwing, so the steps after them rely on
 * what was checked.
 */
import { previewsOf } from '#backend/local/apps/apps.ts';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { isOverlaid, undoChanges } from '#backend/local/bot-things/changes.ts';
import { forgetForGood, MAX_NOTE, notesOf, saveNote } from '#backend/local/bot-things/notes.ts';
import { mayChangeBot, steers } from '#backend/local/bots/bot-rights.ts';
import { readCommand } from '#backend/local/bots/making/read-command.ts';
import { requireNamed, startBot, unclear } from '#backend/local/bots/making/start-bot.ts';
import { routingOf } from '#backend/local/bots/models/bot-routing.ts';
import type { Pip } from '#backend/local/bots/pip.ts';
import { ownChat } from '#backend/local/bots/talking/begin-chat.ts';
import { sendBack } from '#backend/local/bots/talking/called-bots.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { takeBackPushes } from '#backend/local/github/take-back.ts';
import { change } from '#backend/local/messages/posting.ts';
import { requireWritable } from '#backend/local/messages/writing.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import { dismissBot } from '#backend/local/servers/dismiss-bots.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot, mayAskIn, reaches, threadsOfBot, worksIn } from '#backend/local/shared/bots.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { isInRoom, requireMessage, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { RoomBot } from '#backend/records/bot.ts';
import { plainLetters } from '#common/search/plain-letters.ts';
import { plainNames } from '#common/texts/references.ts';

type ReplyRow = MessageRow & { kind: 'bot' };

export const botProcedures = (pip: Pip): Router<'bots'> => ({
  list({ room }, call) {
    const { me, tables } = call;
    if (!isInRoom(tables, me._id, room)) throw notFound('place');
    // The id of a direct conversation follows "dm:", so slice(3) turns "dm:42" into "42". There a
    // bot counts if it works in that conversation; anywhere else its own room has to match.
    const here = (bot: BotRow) =>
      room.startsWith('dm:') ? worksIn(tables, bot, room.slice(3)) : bot.room === room;
    return tables.bots
      .filter((bot) => here(bot) && knowsBot(tables, me._id, bot))
      .map((bot) => roomBot(call, bot));
  },

  stop({ messageId }, call) {
    const row = requireReply(call, messageId);
    requireSteering(call, row, 'can_stop_bots');
    pip.stop(messageId, authorName(call.tables, call.me._id));
  },

  stepAccess({ messageId }, call) {
    const row = requireReply(call, messageId);
    // Null tells the caller that they may decide themselves. It has to be the same check with the
    // same permission as in decide, or people would be told the wrong thing.
    if (steers(call, row, 'can_approve_steps')) return { waitingFor: null };
    const { for_id, for: asker } = row.data;
    const bot = call.tables.bots.get(row.author_id);
    // The maker is left out when they are also the asker, so nobody is named twice. Asker Ann and
    // maker Cleo give "Ann or Cleo"; with no names left it says "an admin".
    const names = [asker, bot?.by_id === for_id ? undefined : bot?.by];
    return { waitingFor: names.filter(Boolean).join(' or ') || 'an admin' };
  },

  decide({ messageId, key, approve }, call) {
    const row = requireReply(call, messageId);
    requireSteering(call, row, 'can_approve_steps');
    const { parts } = row.data;
    // Parts that are already decided don't match. The index is then -1, parts[-1] is undefined,
    // and the call ends without changing anything.
    const index = parts.findIndex(
      (part) => part.type === 'approval' && part.key === key && part.status === 'pending',
    );
    const part = parts[index];
    // Somebody else was faster.
    if (part?.type !== 'approval') return {};
    const by = authorName(call.tables, call.me._id);
    const decided = { ...part, status: approve ? ('approved' as const) : ('refused' as const), by };
    // The decision is in the row before pip hears of it. with() copies the array, so the parts of
    // the row that was read stay as they were.
    change(call, messageId, { data: { ...row.data, parts: parts.with(index, decided) } });
    // The person goes along for an approval; undefined stands for a refusal.
    pip.decide(messageId, key, approve ? call.me : undefined);
    return {};
  },

  undo: {
    async waits({ messageId }, call) {
      // Checked before any push is taken back, so that a refused or needless undo doesn't get as
      // far as GitHub.
      if (!requireUndoable(call, messageId)) return;
      await takeBackPushes(call, messageId);
      call.records.together(() => {
        // Checked once more, as somebody else may have undone the reply, or changed things on top
        // of it, during the wait above.
        const row = requireUndoable(call, messageId);
        if (!row) return;
        const bot = call.tables.bots.get(row.author_id);
        // Noted before undoChanges runs, because the tool list is made anew only if this reply had
        // changed the bot's tools.
        const listChange = call.tables.botChanges.find(
          ({ reply_id, table }) => reply_id === messageId && table === 'tools',
        );
        undoChanges(call, messageId);
        if (listChange && bot?.room) createToolList(call, bot).save();
        // Its apps may be gone by now, and it says so.
        const { data } = requireReply(call, messageId);
        // From here on requireUndoable returns nothing for this reply, so a second undo ends
        // quietly. The data comes from the row as read after the undo; spreading the older row
        // would write its former contents back.
        change(call, messageId, { data: { ...data, undo: 'done' } });
      });
    },
  },

  retry({ messageId }, call) {
    const row = requireReply(call, messageId);
    requireWritable(call, row.channel_id);
    // To write in the channel isn't enough, one must also be allowed to ask bots there. Steering
    // the reply isn't needed, and the new try runs for whoever calls.
    if (!mayAskIn(call.tables, call.me, row.channel_id)) throw forbidden();
    // A reply that didn't end in an error is left alone without a refusal.
    if (row.data.status === 'error') pip.retry(row, call.me);
  },

  command({ channelId, text: written }, call) {
    const place = requireWritable(call, channelId);
    // Bots are called by their names, and what they are to do shows as plain text.
    const text = plainNames(written);
    const command = readCommand(text);
    if (!command) throw unclear();
    // Comes before the lookup by name, since the bot to be made has none to be found by yet.
    if (command.kind === 'make') {
      startBot(call, pip, place, command, text);
      return;
    }
    const bot = requireNamed(call, place, command.name);
    // In a thread the parent counts: thread t1 under channel c1 gives c1, and that id is looked
    // for in the bot's groups.
    const placeId = place.thread?.parent_id ?? place.id;
    const isGuest = bot.groups?.includes(placeId) ?? false;
    // Everybody in a conversation may send back a bot that was brought along.
    const maySendBack = command.kind === 'dismiss' && isGuest && place.conversation !== undefined;
    if (!maySendBack && !mayChangeBot(call, bot)) throw forbidden("You can't change this bot.");
    if (command.kind === 'dismiss') {
      // A guest only leaves this place, even if its own maker dismisses it here. Dismissing it
      // altogether is for bots that aren't guests.
      if (isGuest) sendBack(call, bot, placeId);
      else dismissBot(call, bot, call.me._id);
      return;
    }
    const at = { backend: call, bot, placeId };
    // A note that is too long is cut to MAX_NOTE characters rather than refused.
    if (command.kind === 'remember') saveNote(at, command.text.slice(0, MAX_NOTE));
    else forgetLike(at, command.text);
  },
});

/** A bot as one of those who meet it sees it. */
function roomBot(call: Call, bot: BotRow): RoomBot {
  const { tables, me } = call;
  // The room is taken out and all other fields go to the client, so a field added to BotRow is
  // shown to whoever may list the bot unless it is taken out here too.
  const { room: _, ...fields } = bot;
  const mayChange = mayChangeBot(call, bot);
  return {
    ...fields,
    // What it does elsewhere is others' business.
    groups: [...(bot.groups ?? []), ...threadsOfBot(tables, bot)].filter((id) =>
      sees(tables, me._id, id),
    ),
    model: routingOf(tables, bot).model,
    previews: previewsOf(call, bot.id, me._id),
    canEditModel: mayChange,
    canReadFiles: mayChange,
    canMessage: ownChat(tables, me, bot.id) !== undefined || reaches(tables, me, bot),
  };
}

/** Has a bot forget the notes that have these words. */
function forgetLike({ backend, bot, placeId }: Maker, words: string) {
  const { tables } = backend;
  // Only notes meant for the audience of this place are searched, so one kept for others is
  // neither forgotten nor hinted at. Both sides go through plainLetters, so they are compared in
  // the same form.
  const like = notesOf(tables, bot.id, audienceOf(tables, placeId)).filter(({ text }) =>
    plainLetters(text).includes(plainLetters(words)),
  );
  if (!like.length) throw new Refusal(404, 'NO_NOTE', `${bot.name} remembers nothing like that.`);
  forgetForGood(
    backend,
    like.map(({ id }) => id),
  );
}

function requireReply({ me, tables }: Call, id: string): ReplyRow {
  const row = requireMessage(tables, me, id);
  // The check on the kind is also what lets the row pass as a ReplyRow, whose data has the parts,
  // status and undo that the callers read.
  if (row.kind !== 'bot') throw notFound('reply');
  return row;
}

/** Nothing where there is nothing to undo, or somebody has done it already. */
function requireUndoable(call: Call, id: string): ReplyRow | undefined {
  const row = requireReply(call, id);
  const bot = call.tables.bots.get(row.author_id);
  // Whoever may change the bot may undo its replies. Others have to steer this one, and so does
  // everybody once the bot's row is gone.
  if (!bot || !mayChangeBot(call, bot)) requireSteering(call, row);
  // Comes after the check on rights, so somebody without them is refused even when there is
  // nothing to undo.
  if (row.data.undo !== 'ready') return;
  if (isOverlaid(call.tables, row)) {
    throw new Refusal(409, 'NOT_LAST', 'Undo the newer changes first.');
  }
  return row;
}

/** Whether the reply is the person's to steer: it works for them, they made the bot, or they may. */
function requireSteering(call: Call, row: ReplyRow, permission?: PermissionName) {
  if (!steers(call, row, permission)) throw forbidden();
}
