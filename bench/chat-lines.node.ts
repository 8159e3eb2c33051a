/*
 * Times how chat records become rows, in three cases: from nothing, with one more record, and
 * after one person's look changed. In the last two, drawn first runs the rows once, and the timed
 * call goes to the same linesOf, so it can build on what that first run left. Records and context
 * are made before the returned function, which holds just the work, botMoods included.
 */
import { type Figure, timePrepared } from '#bench/figure.ts';
import { botMoods } from '#src/chat/lines/bot-mood.ts';
import { createLines } from '#src/chat/lines/lines.ts';
import { authorLook, lookUp } from '#src/chat/lines/people.ts';
import type { LineContext } from '#src/chat/lines/to-line.ts';
import { botMessage, messageRecord, personRecord } from '#src/chat/testing/records.ts';

const ROWS = 5_000;
const ROUNDS = 15;

/** A lively room of 200 people and a bot. */
function roomOf(rows: number) {
  return Array.from({ length: rows }, (_, index) => {
    const author = `p${index % 200}`;
    const fields = { author_id: author, author_name: author, created_at: index };
    // One record in ten comes from the bot, 500 of the 5,000.
    if (index % 10 === 3) return botMessage(`m${index}`, {}, { created_at: index });
    return messageRecord(`m${index}`, { ...fields, text: `Hello @p${index % 7}, number ${index}` });
  });
}

const me = personRecord('p1');
const bots: LineContext['bots'] = [];
const people = Array.from({ length: 200 }, (_, index) => personRecord(`p${index}`));

function contextOf(someone = personRecord('p2')): LineContext {
  // `with` copies the list, so the shared people stay as they are. Index 2 holds p2, so whoever is
  // passed in must be p2 too.
  const person = lookUp(people.with(2, someone));
  return { me, person, author: authorLook(person), bots, dm: false };
}

export default async function chatLines(): Promise<Figure[]> {
  const drawn = () => {
    const linesOf = createLines();
    const messages = roomOf(ROWS);
    const context = contextOf();
    linesOf(messages, context, botMoods(messages));
    return { linesOf, messages, context };
  };
  return [
    {
      name: 'make 5,000 records into rows',
      unit: 'ms',
      ours: await timePrepared(ROUNDS, () => {
        const messages = roomOf(ROWS);
        const context = contextOf();
        return () => createLines()(messages, context, botMoods(messages));
      }),
    },
    {
      name: 'draw them again with one new record',
      unit: 'ms',
      ours: await timePrepared(ROUNDS, () => {
        const { linesOf, messages, context } = drawn();
        // The old records are the same objects as before, and just the last one is new.
        const more = [...messages, messageRecord('new')];
        return () => linesOf(more, context, botMoods(more));
      }),
    },
    {
      name: "draw them again after one person's look changed",
      unit: 'ms',
      ours: await timePrepared(ROUNDS, () => {
        const { linesOf, messages } = drawn();
        // The messages stay the same objects, and the new context differs in the status of p2, who
        // wrote 25 of them: numbers 2, 202 and so on.
        const context = contextOf(personRecord('p2', { status: 'idle' }));
        return () => linesOf(messages, context, botMoods(messages));
      }),
    },
  ];
}
