import { placesOfBot, threadsOfBot } from '#backend/local/shared/bots.ts';
import { sees } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { BotStep } from '#backend/records/bot.ts';

const MAX_STEPS = 1_000;
/** All of it goes out again whenever the bot does something. */
const MAX_OUTPUT = 200_000;
/** So far back in each place a bot's replies are looked for. */
const MAX_MESSAGES = 5_000;

/** What a bot has run, the newest last, and whether it works: as far as somebody can read it. */
export function botActivity(tables: Tables, personId: string, bot: BotRow) {
  const replies = repliesOf(tables, personId, bot);
  const steps: BotStep[] = [];
  let room = MAX_OUTPUT;
  for (let index = replies.length - 1; index >= 0 && steps.length < MAX_STEPS; index--) {
    for (const step of stepsOf(replies[index]).reverse()) {
      room -= step.output?.length ?? 0;
      steps.push(room < 0 ? { ...step, output: undefined } : step);
    }
  }
  return {
    working: replies.some(isUnfinished),
    steps: steps.slice(0, MAX_STEPS).reverse(),
  };
}

function repliesOf(tables: Tables, personId: string, bot: BotRow): MessageRow[] {
  return [...placesOfBot(tables, bot), ...threadsOfBot(tables, bot)]
    .filter((id) => sees(tables, personId, id))
    .flatMap((id) =>
      tables.messages
        .in(id)
        .slice(-MAX_MESSAGES)
        .filter(({ author_id, kind, removed_at }) => {
          return author_id === bot.id && kind === 'bot' && !removed_at;
        }),
    )
    .sort((a, b) => a.created_at - b.created_at);
}

const stepsOf = (reply: MessageRow | undefined): BotStep[] =>
  reply?.kind === 'bot'
    ? reply.data.parts.flatMap((part, index) => {
        if (part.type !== 'step') return [];
        const { type: _, ...step } = part;
        return [{ ...step, id: `${reply._id}:${index}` }];
      })
    : [];
