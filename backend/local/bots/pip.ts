import { findPayer } from '#backend/local/billing/payers.ts';
import { beginTurn } from '#backend/local/billing/turns.ts';
import { hasChanged } from '#backend/local/bot-things/changes.ts';
import { toolsOf } from '#backend/local/bot-tools.ts';
import { placeToSpeak } from '#backend/local/bots/forum-post.ts';
import { GREETING } from '#backend/local/bots/jobs/welcome-job.ts';
import { chooseModel } from '#backend/local/bots/models/bot-routing.ts';
import { scriptRouting } from '#backend/local/bots/models/script-routing.ts';
import { stepsTaken } from '#backend/local/bots/steps-taken.ts';
import { calledBots } from '#backend/local/bots/talking/called-bots.ts';
import { keepSentFiles } from '#backend/local/computer/sent-files.ts';
import { change, post } from '#backend/local/messages/posting.ts';
import { endReply } from '#backend/local/messages/working-replies.ts';
import { think } from '#backend/local/minds/think.ts';
import { thinkingModel } from '#backend/local/minds/thinking-model.ts';
import { authorName } from '#backend/local/people/people.ts';
import { orderOf } from '#backend/local/projects/order-of.ts';
import { takeOver } from '#backend/local/projects/start-worker.ts';
import { answeredMessages } from '#backend/local/replies/answered-messages.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import { createDesk, type Desk } from '#backend/local/replies/desk.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { skills } from '#backend/local/skills.ts';
import type { Account, BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';

const BEAT_MS = 60_000;

/** In older records a reply names its request as the message that it answers. */
const requestIds = ({ earlier_ids = [], request_id, reply_to }: MessageRow): string[] => [
  ...earlier_ids,
  request_id ?? reply_to ?? '',
];

type Asks = Pick<Asked, 'bot' | 'text' | 'asker'>;

type Request = Pick<
  MessageRow,
  'channel_id' | 'text' | 'request_id' | 'earlier_ids' | 'steps_taken'
>;

export type Pip = ReturnType<typeof createPip>;

/** The bots of this backend: they answer whoever calls them where they work. */
export function createPip(backend: Backend) {
  const { tables, records, now } = backend;
  const working = new Map<string, { desk: Desk; abort: () => void }>();

  /**
   * Begins a reply, or begins it anew. `write` gives it a place, and answers with its row. Where
   * nobody pays for it, it ends at once and says why.
   */
  function begin(
    { bot, text, asker }: Asks,
    request: Pick<MessageRow, 'channel_id' | 'request_id'>,
    write: (data: BotReply) => MessageRow,
  ) {
    const unasked = isUnasked(request.request_id);
    const wish = { bot, asker, unasked, placeId: request.channel_id };
    const reply = records.together(() => {
      const payer = findPayer(backend, wish);
      const isPaid = !('error' in payer);
      const thinking = isPaid ? thinkingModel(backend, bot, text, payer.key) : undefined;
      const row = write({
        status: 'thinking',
        parts: [],
        beat: now(),
        routing: isPaid ? (thinking ?? scriptRouting(tables, bot, text)) : undefined,
        for: authorName(tables, asker._id),
        for_id: asker._id,
      });
      if (!isPaid) {
        endReply(backend, row._id, { status: 'error', ...payer });
        return;
      }
      beginTurn(backend, row._id, {
        payer,
        model: thinking?.model ?? chooseModel(tables, bot, text).model,
        thinks: thinking !== undefined,
        asked: text.length + bot.prompt.length + (bot.personality?.length ?? 0),
        asker_id: unasked ? undefined : asker._id,
      });
      return row;
    });
    if (reply) records.onceSaved(() => void work(reply, { bot, text, asker }));
  }

  /** Daily work, and the greeting of newcomers. */
  const isUnasked = (requestId = '') =>
    tables.routines.has(requestId) || tables.messages.get(requestId)?.kind === 'joined';

  const undoOf = (replyId: string) => (hasChanged(tables, replyId) ? 'ready' : undefined);

  async function work(reply: MessageRow, asks: Asks) {
    const { _id: replyId, channel_id: placeId } = reply;
    const asked = { backend, replyId, placeId, ...asks };
    const controller = new AbortController();
    const desk = createDesk(asked, toolsOf(asked), controller.signal);
    working.set(replyId, { desk, abort: () => controller.abort() });
    try {
      const requests = requestIds(reply).flatMap((id) => tables.messages.get(id) ?? []);
      const missing: string[] = [];
      for (const sent of [...requests, ...answeredMessages(tables, reply)]) {
        missing.push(...(await keepSentFiles({ ...asked, replyId: undefined }, sent)));
      }
      const thinks = think(asked);
      if (thinks && missing.length) {
        await desk.say(`My computer has no room for ${missing.join(', ')}, so I can't look at it.`);
      }
      if (thinks) await thinks(desk);
      else await followScripts(asked, desk);
      endReply(backend, replyId, { status: 'done', undo: undoOf(replyId) });
    } catch (failure) {
      if (controller.signal.aborted) return;
      const isKnown = failure instanceof Refusal;
      if (!isKnown) console.error('[backend]', failure);
      cutOff(replyId, isKnown ? failure.message : undefined);
    } finally {
      working.delete(replyId);
      // Whatever still works for the reply ends with it.
      controller.abort();
    }
  }

  async function followScripts(asked: Asked, desk: Desk) {
    await desk.pause();
    for (const skill of skills) {
      const act = skill(asked);
      if (act) return act(desk);
    }
  }

  function cutOff(replyId: string, failure?: string) {
    const { author_id = '' } = tables.messages.get(replyId) ?? {};
    const error = failure ?? `${authorName(tables, author_id)} was cut off.`;
    try {
      endReply(backend, replyId, { status: 'error', error, undo: undoOf(replyId) });
    } catch {
      // It couldn't be saved, which has been logged. The next look around ends it.
    }
  }

  /** Has a bot do something in a place. */
  function ask(bot: BotRow, asker: Account, { text, ...place }: Request) {
    // It has nothing to say to its own words.
    if (tables.messages.get(place.request_id ?? '')?.written_by === bot.id) return;
    const request = place.request_id === undefined ? { ...place, order: text } : place;
    records.together(() => {
      const where = placeToSpeak(backend, bot, place.channel_id, text);
      // Not as an answer: that would quote what stands right above it, and call its asker each time.
      begin({ bot, text, asker }, { ...place, ...where }, (data) =>
        post(backend, { ...request, ...where, author_id: bot.id, kind: 'bot', data }),
      );
    });
  }

  /** What a reply was asked for, in a message, by its bot's daily work or by a ticket. */
  function requestOf(reply: MessageRow): string | undefined {
    if (reply.order !== undefined) return reply.order;
    const texts = requestIds(reply).flatMap((id) => wordsOf(id) ?? []);
    return texts.length ? texts.join('\n\n') : undefined;
  }

  function wordsOf(id: string): string | undefined {
    const message = tables.messages.get(id);
    if (message?.removed_at) return;
    if (message?.kind === 'spawned') return message.data.prompt;
    if (message?.kind === 'joined') return GREETING;
    if (tables.work.has(id)) return orderOf(tables, id);
    return message?.text ?? tables.routines.get(id)?.text ?? tables.schedules.get(id)?.text;
  }

  /** Begins a reply that has failed anew, now for whoever wants it. */
  function retry(reply: MessageRow, asker: Account) {
    const { _id, author_id, request_id, reply_to, channel_id } = reply;
    const bot = tables.bots.get(author_id);
    const text = requestOf(reply);
    if (!bot?.room) throw notFound('bot');
    if (text === undefined) {
      throw new Refusal(400, 'NO_REQUEST', 'The message that asked for it is gone.');
    }
    begin(
      { bot, text, asker },
      { channel_id, request_id: request_id ?? reply_to ?? '' },
      (data) => {
        change(backend, _id, { data, steps_taken: stepsTaken(reply) });
        takeOver(backend, reply, asker._id);
        return reply;
      },
    );
  }

  /** Ends what nobody is working on any more, and shows that the rest is alive. */
  function lookAround() {
    for (const replyId of [...tables.messages.unfinished]) {
      try {
        const held = working.get(replyId);
        if (held) held.desk.beat();
        else cutOff(replyId);
      } catch {
        // It couldn't be saved, which has been logged. There is a next time.
      }
    }
  }

  /** Nobody reads a reply on that is gone, or decides about its steps. */
  const unwatch = tables.messages.changes.listen(({ before, row }) => {
    const id = before?._id ?? '';
    if (!working.has(id) || (row && !row.removed_at)) return;
    records.onceSaved(() => {
      endReply(backend, id, { status: 'done', undo: undoOf(id) });
      working.get(id)?.abort();
    });
  });

  /** For these, nothing was done yet when the process ended. */
  const unbegun = [...tables.messages.unfinished].flatMap((id) => {
    const row = tables.messages.get(id);
    const isUntouched = row?.kind === 'bot' && !row.data.parts.length && !row.steps_taken;
    return isUntouched && tables.messages.has(row.request_id ?? '') ? [row] : [];
  });

  lookAround();
  const timer = setInterval(lookAround, BEAT_MS);
  timer.unref();

  return {
    /** Answers a message that calls the bot, if its author may ask. */
    hear(message: MessageRow) {
      const { _id: request_id, channel_id, author_id, kind, text, poll } = message;
      const asker = tables.accounts.get(author_id);
      if (kind !== 'text' || poll || !asker) return;
      const called = records.together(() => calledBots(backend, message, asker));
      for (const bot of called) ask(bot, asker, { channel_id, text, request_id });
    },

    ask,
    requestOf,

    retry,

    /** Once everything stands: answers what was asked right before the last process ended. */
    beginAnew() {
      for (const row of unbegun.splice(0)) {
        const asker = tables.accounts.get((row.kind === 'bot' && row.data.for_id) || '');
        records.onceSaved(() => asker && retry(row, asker));
      }
    },

    stop(replyId: string, by: string) {
      endReply(backend, replyId, {
        status: 'done',
        stopped: { by },
        undo: undoOf(replyId),
      });
      records.onceSaved(() => working.get(replyId)?.abort());
    },

    /** `by` is who agreed, or nobody. */
    decide(replyId: string, key: string, by: Account | undefined) {
      records.onceSaved(() => working.get(replyId)?.desk.decide(key, by));
    },

    /** A bot that is gone writes no further. */
    leave(botId: string) {
      for (const [replyId, { abort }] of working) {
        if (tables.messages.get(replyId)?.author_id !== botId) continue;
        endReply(backend, replyId, { status: 'done' });
        records.onceSaved(abort);
      }
    },

    close() {
      clearInterval(timer);
      unwatch();
      for (const { abort } of working.values()) abort();
    },
  };
}
