/*
 * Feeds sample sentences to the readers of orders and compares what each one makes of them: the
 * manner of a line, the words said to a name, the work to begin, the thing to end and the time of
 * a daily job. Most cases stand in tables, so that lines which look alike but mean different
 * things can be set side by side. The last test runs four of the readers over long, repetitive
 * text and limits the time they take together.
 */
import { expect, test } from 'vitest';
import { dailyTime, isTimeAlone, retimed } from '#backend/local/orders/daily-time.ts';
import { type Manner, mannerOf } from '#backend/local/orders/manner.ts';
import { readOrder } from '#backend/local/orders/order.ts';
import { saidTo } from '#backend/local/orders/said-to.ts';
import { readStop } from '#backend/local/orders/stop.ts';
import { workAsked } from '#backend/local/orders/work-asked.ts';

/**
 * The `Record` type demands a list for each `Manner`, so a manner added to the type without
 * samples here fails the type check. Near twins matter most: "Stop posting every day" is a stop,
 * while "Stop people from swearing" is an order.
 */
const MANNERS: Record<Manner, string[]> = {
  hello: ['Hi!', 'hello there', 'Hey everyone', 'Good morning, all', 'hiii'],
  thanks: [
    ...[
      'Thanks!',
      'thank you so much',
      'Looks good',
      'That looks great, thanks',
      '👍',
      '❤️',
      'Ok thx',
    ],
    ...[
      'Perfect.',
      'I love it!',
      'Well done',
      'haha nice',
      'Great, thank you for that',
      "That's fine",
    ],
  ],
  yes: ['Yes', 'yep!', 'ok', 'Sure, go ahead', 'Yes please', 'do it', 'Okay then'],
  no: [
    'No',
    'no thanks',
    'Nope.',
    'Not now',
    'Never mind',
    'No, leave it as it is',
    '👎',
    "please don't",
  ],
  stop: ['Stop', 'Please stop that', 'Stop posting every day', "That's enough", 'no more trivia'],
  order: [
    ...['Start the poster', 'Please post a joke', 'Can you keep our films?', 'Ok, make it blue.'],
    ...[
      'Stop people from swearing',
      'I want you to greet newcomers',
      'Set the tone for our meetings',
    ],
  ],
  question: [
    ...[
      'What did I miss?',
      'When do we start on Saturday?',
      'who has the drill',
      'Saturday?',
      '??',
    ],
    ...['Do you like cats', "What's up?", 'Can we start?'],
  ],
  talk: [
    ...[
      'I would suggest that Tomas brings it',
      'The poster is on the wall',
      'No idea who has it',
      '🦦',
    ],
    ...[
      'Test results are in',
      'Work was fine',
      'Thanks to Noor we have a drill',
      'Yesterday it rained',
    ],
  ],
};

// Unfolds the lists into one case for each line, so a failure names the sentence and the manner
// expected of it.
test.each(
  Object.entries(MANNERS).flatMap(([manner, lines]) => lines.map((line) => ({ line, manner }))),
)('“$line” is meant as $manner', ({ line, manner }) => {
  expect(mannerOf(line)).toBe(manner);
});

// An empty string and `undefined` differ: "Heron" alone is a call with nothing more said, while
// "Heron was quick" isn't said to Heron at all. A greeting before the name is kept: in "Hi Heron!
// Start the poster" the name and the "! " after it go, which leaves "Hi Start the poster". Without
// "@", a greeting or punctuation, the words after the name have to be a question, an order or a
// stop.
test.each([
  ['Heron, help please', 'help please'],
  ['heron: start the poster', 'start the poster'],
  ['Hi Heron! Start the poster', 'Hi Start the poster'],
  ['[@Heron](bot:b1) start the poster', 'start the poster'],
  ['We have time now.\n@heron start the poster', 'start the poster'],
  ['Heron start the poster', 'start the poster'],
  ['Start the poster, Heron!', 'Start the poster'],
  ['Start the poster @heron', 'Start the poster'],
  ['Thanks Heron', 'Thanks'],
  ['Heron', ''],
  ['Heron was quick', undefined],
  ['Heron has started the poster', undefined],
  ['I asked Heron to start the poster', undefined],
  ['We should ask @heron to start the poster', undefined],
  ['That was Heron', undefined],
  ['Herons, start the poster', undefined],
  ['Start the poster', undefined],
])('of “%s”, Heron is told “%s”', (text, said) => {
  expect(saidTo('Heron', text)).toBe(said);
});

test.each([
  ['Start the poster', { start: 'the poster' }],
  ['ok, can you please start with the poster?', { start: 'the poster' }],
  ['Begin working on the poster now, thanks!', { start: 'the poster' }],
  ['- A poster\n2. [ ] Chairs\n', { list: ['A poster', 'Chairs'] }],
  ['We need:\n* A poster', { list: ['A poster'] }],
  ['Hi all! When do we start on Saturday?', undefined],
  ['Start on Saturday?', undefined],
  ['Start at 8', undefined],
  ['Start here.md', undefined],
  ['Shall we start the poster?', undefined],
  ['We start the poster tomorrow', undefined],
  ['I ate\n- cake\nand went home', undefined],
  ['Start', undefined],
])('“%s” begins %o', (text, work) => {
  expect(workAsked(text)).toEqual(work);
});

test('an order is read as what to do with what, and a stop as what is to end', () => {
  expect(readOrder('Could you please suggest a poster?')).toEqual({
    verb: 'suggest',
    what: 'a poster',
  });
  expect(readStop('Please stop posting every day!')).toBe('posting every day');
  expect(readStop("Don't greet people any more")).toBe('greet people');
  // "the" has to be followed by a word such as "posts" or "questions" to mean the bot's own work,
  // so "the spam" is nothing for it to end.
  expect(readStop('Stop the spam')).toBeUndefined();
});

// Words that say "daily" without a usable hour give 09:00, and so does the impossible hour 99. The
// part of the day shifts a bare hour: 8 in the evening is 20:00, but 2 at night stays 02:00. In
// "wish us a good night every day at 6" the night belongs to the wish and shifts nothing. Without
// anything that repeats daily, as in "at 7", there is no time.
test.each([
  ['every day at 7:30', '07:30'],
  ['daily at 7 pm', '19:00'],
  ['daily 9am', '09:00'],
  ['each night at 12 am', '00:00'],
  ['every evening at 8 ask a question', '20:00'],
  ['every morning at 8 post a line', '08:00'],
  ['every day at midnight', '00:00'],
  ['every night at 12', '00:00'],
  ['every night at 2', '02:00'],
  ['every day at 7.30', '07:30'],
  ['every day at 8 in the evening', '20:00'],
  ['every evening at half past seven', '19:30'],
  ['wish us a good night every day at 6', '06:00'],
  ['at noon, every noon', '12:00'],
  ['a joke a day', '09:00'],
  ['every day at 99', '09:00'],
  ['for everyday life', undefined],
  ['at 7', undefined],
])('“%s” means %s', (words, time) => {
  expect(dailyTime(words)).toBe(time);
});

// Only the part that the words name is exchanged. "Make it 9" keeps "every evening", "Every
// morning at 7.30" replaces both, and "in the morning" drops the old hour. "Be kind." has to
// survive each time.
test.each([
  ['Make it 9', 'Post a joke every evening at 9. Be kind.'],
  ['at 7 am instead, please', 'Post a joke every evening at 7 am. Be kind.'],
  ['Every morning at 7.30', 'Post a joke every morning at 7.30. Be kind.'],
  ['could it post at 9 instead of 8?', 'Post a joke every evening at 9. Be kind.'],
  ['in the morning', 'Post a joke every day in the morning. Be kind.'],
])('“%s” is another time for the same work', (words, job) => {
  expect(isTimeAlone(words)).toBe(true);
  expect(retimed('Post a joke every evening at 8. Be kind.', words)).toBe(job);
  // With work added, the same words are no longer just a change of time.
  expect(isTimeAlone(`${words} post riddles`)).toBe(false);
});

test('hostile words hold nobody up', () => {
  const begun = performance.now();
  for (const part of ['yes please ', 'so, ', ' ', '\n', 'Heron ', 'hi Heron', '...', 'please ']) {
    // `repeat` drops the fraction: "yes please " has 11 characters and fits 1,454 times, which
    // makes 15,994 and the "x". That last letter keeps a pattern anchored at the end from being
    // satisfied by the run alone.
    const text = `${part.repeat(16_000 / part.length)}x`;
    mannerOf(text);
    saidTo('Heron', text);
    workAsked(text);
    dailyTime(`every day ${text}`);
  }
  // The limit is for all the texts and readers together, so one pattern that backtracks badly is
  // enough to break it.
  expect(performance.now() - begun).toBeLessThan(2_000);
});
