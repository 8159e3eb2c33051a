/** What people of all kinds say to Setup first, and what it makes of that. */
import { expect, test } from 'vitest';
import { readWish } from '#backend/local/bots/setup/read-words.ts';

/** All of the line is the job, but for its first letter and its end. */
const ALL_JOB = [
  'Pick a movie for game night and run a quick vote',
  'Welcome new people and show them around',
  'Post a trivia question every evening',
  "Sum up what I missed when I've been away",
  'Collect sound effects for our game',
  'Set the tone for our meetings',
  'Keep a list of songs, and call it out when asked',
  'Take a look at the moss in the greenhouse every day',
  'Tell people to be more careful with the router',
  'Keep our shopping list',
  'Remind us to water the plants every morning at 9',
  'Remember birthdays',
  'Name a plant every day',
  'The name tags for our party',
  'Call them to the table when dinner is ready',
  'Call people to dinner at 7',
  'Call out the winners by name',
  'Face the music and collect our concert dates',
  'Try new recipes with us every week',
  'Test us on capitals',
  'Make sure that nobody forgets the bins',
  'Make jokes',
  'Make it easy to find our recipes',
  'Stop people from swearing',
  'Stop the spam in #general',
  'Be the referee of our chess evenings',
  'Be our librarian',
  'Sound the alarm when the server is down',
  'Look after the tools',
  'Yes or no questions for game night',
  'No spoilers: keep a list of who has seen which episode',
  'Thank people who help others',
  'Say hello to everyone who joins',
  'Say “good morning” every day at 8',
  'Greet people with "Ahoy, sailor!"',
  'Trivia',
  'Trivia every evening at 8',
  'Dad jokes',
  'film list',
  'Our recipes',
  'A dungeon master for our Thursday group',
  'Something that keeps track of who owes whom',
  'Someone who greets newcomers',
  'It should keep a list of books',
  'It reminds us of the meeting every day at 9.30',
  'Help new members find the right channel',
  'Help my kids with their homework',
  'Answer questions about our rules',
  'Write a poem each night',
  'Summarise this channel every evening',
  'Roll dice',
  'Flip a coin',
  'Translate what Tomas writes',
  'Track our running distances',
  'Find cheap flights to Lisbon',
  'Tell me the weather every morning',
  'Play music',
  'Moderate this channel',
  'Run a poll on lunch',
  'Keep score',
  'Run the book club',
  'Our grandma forgets her pills, remind her every day at 8 am and 8 pm',
  'Quiz the class about the French Revolution, politely, and tell nobody the answers before they have tried',
  'Gib jeden Abend ein Rätsel auf',
  'Guarda la lista de la compra',
  '買い物リストを作って',
  'keep a list of names for the baby',
  'collect tone samples for the synth',
  'Show a different face of the moon each night',
  'look up words',
  'be kind to the new people and tell them the rules',
  'more jokes in this channel',
];

// Each line is read as a first wish, without a job known. "Trivia" isn't a saved draft, so
// `readWords` gets it; no name, tone or face is found, `firstJob` leaves it alone, and `sentence`
// makes it "Trivia.". Many lines begin like something else on purpose: "Call them to the table"
// looks like naming, but "to" is among the words that can't be a name.
test.each(ALL_JOB)('“%s” is a job', (line) => {
  const { change, ...rest } = readWish(line);
  // Neither `act` nor `said` nor `ends` may come with it.
  expect(rest).toEqual({});
  // Without a `more` the default lets the last comparison fail with both texts in view, instead of
  // throwing here.
  const { more = '', ...others } = change ?? {};
  expect(others).toEqual({});
  // `sentence` adds a capital and, after a letter or digit, a full stop. The stop is taken off
  // `more` alone, so a line in the list above mustn't end in one.
  expect(more.toLowerCase().replace(/\.$/, '')).toBe(line.toLowerCase());
});

/** People also say what goes around it. */
test.each([
  ['I want a bot that keeps our films', { more: 'Keeps our films.' }],
  ['Hi! Can you make me a bot that welcomes people?', { more: 'Welcomes people.' }],
  [
    'hello, i need a bot to remind us of the bins every evening thx',
    { more: 'Remind us of the bins every evening.' },
  ],
  ["I'd like a trivia bot", { more: 'A trivia bot.' }],
  ['Could we have a bot for recipes?', { more: 'A bot for recipes.' }],
  ['please make a little bot which tells jokes', { more: 'Tells jokes.' }],
  ['Can you keep a list of our games?', { more: 'Keep a list of our games.' }],
  ['A bot called Otis that tells jokes', { name: 'Otis', more: 'Tells jokes.' }],
  [
    'Make a bot named "Moss Green" to welcome people',
    { name: 'Moss Green', more: 'Welcome people.' },
  ],
  ['Keep our films. Call it Otis.', { name: 'Otis', more: 'Keep our films.' }],
  ['Keep our films, and call it Otis', { name: 'Otis', more: 'Keep our films.' }],
  [
    'Call it "The Keeper". It keeps our films.',
    { name: 'The Keeper', more: 'It keeps our films.' },
  ],
  ['Keep our films. Be funny.', { tone: 'Funny.', more: 'Keep our films.' }],
  [
    'Tell riddles. Its tone should be dry. Give it the frost face!',
    { tone: 'Dry.', face: 'frost', more: 'Tell riddles.' },
  ],
  ['Call it Otis', { name: 'Otis' }],
  ['Thanks! Keep our films.', { more: 'Keep our films.' }],
  ['pls make me a bot that tells jokes', { more: 'Tells jokes.' }],
  ['Can a bot keep our shopping list?', { more: 'Keep our shopping list.' }],
  ['What about a bot that greets people?', { more: 'Greets people.' }],
  ['could u make something that tells a joke?', { more: 'Something that tells a joke.' }],
])('“%s” is a job with more to it', (line, change) => {
  // "Hi! Can you make me a bot that welcomes people?" is split after "Hi!", which is passed over
  // as a greeting. From the rest go "Can you", "make me" and "a bot that"; the question mark turns
  // into a full stop, and "Welcomes people." is left. "A trivia bot" stays whole, since `A_BOT`
  // takes only a few plain adjectives before "bot".
  expect(readWish(line)).toEqual({ change });
});

test.each([
  ...[
    'Hi',
    'Hello there!',
    'hey setup',
    'Good morning',
    'Thanks!',
    'Looks good',
    'No',
    'no thanks',
    '👍',
  ],
  ...[
    '?',
    'help',
    'What can you do?',
    'How does this work?',
    'I want a bot',
    'Make a bot',
    'idk',
    '...',
    '🙂',
  ],
  ...["I don't know", 'Can you help me?', 'Never mind', 'Who are you?'],
])('“%s” is no job', (line) => {
  // `said` is left out of the check, because it differs from line to line.
  const { change, act } = readWish(line);
  expect([change, act]).toEqual([undefined, undefined]);
});

/** Most of it is more of a job, also of a bot that has one. */
const OF_MANNER = /^(?:Stop people|Be |Sound |It should|It reminds|more )/;

// The same lines again, since a known job opens paths that a first wish never reaches: stopping,
// undoing, a time alone, a swap. "Stop the spam in #general" must not end the bot's work, and
// "Remind us to water the plants every morning at 9" must not only move its time. The pattern
// heeds capitals, so "Be our librarian" is left out here and "be kind to the new people" is not.
test.each(ALL_JOB.filter((line) => !OF_MANNER.test(line)))('“%s” is added to a job', (line) => {
  const { change, ...rest } = readWish(line, true);
  expect(rest).toEqual({});
  // A `job` or `time` here would mean that the line replaced something instead of adding to it.
  expect(Object.keys(change ?? {})).toEqual(['more']);
});

// The order of the checks in `readSentences` decides many of these. "At 9 instead" also fits the
// pattern for a new job, but a time alone is tried before it. "Call it Otis and make it" loses the
// name together with "and", and the "make it" that is left sets `act`. "Instead of coffee, serve
// tea" is barred from replacing the job by its "of". "please stop" gives an empty `ends`, which
// still differs from none at all.
test.each([
  ['Thanks!', { said: 'thanks' }],
  ['Looks good', { said: 'thanks' }],
  ['No', { said: 'no' }],
  ['👍', { said: 'thanks' }],
  ['What does it do?', { said: 'question' }],
  ['Yes', { act: 'make' }],
  ['Great, make it', { act: 'make' }],
  ['Stop posting every day', { ends: 'posting every day' }],
  ['please stop', { ends: '' }],
  ["Don't greet people any more", { ends: 'greet people' }],
  ['Stop people from swearing', { change: { more: 'Stop people from swearing.' } }],
  ['Be our librarian', { change: { more: 'Be our librarian.' } }],
  ['Be kind to the new people and tell them the rules', 'more'],
  ['Sound the alarm when the server is down', 'more'],
  ['more jokes', { change: { more: 'More jokes.' } }],
  ['Can it also post riddles?', 'more'],
  ['Make it friendlier', { change: { tone: 'Friendlier.' } }],
  ['a bit more formal, please', { change: { tone: 'A bit more formal.' } }],
  ['It should sound dry and short', { change: { tone: 'Dry and short.' } }],
  ['Talk like a pirate!', { change: { tone: 'Like a pirate.' } }],
  ['Rename it to Otis, please', { change: { name: 'Otis' } }],
  ['Its name should be “Old Otis”', { change: { name: 'Old Otis' } }],
  ['Call it Otis and make it funny', { change: { name: 'Otis', tone: 'Funny.' } }],
  ['No, call it Otis', { change: { name: 'Otis' } }],
  ['Use the frost face', { change: { face: 'frost' } }],
  ['At 9 instead', { change: { time: 'At 9 instead' } }],
  ['make it 7.30 pm', { change: { time: 'make it 7.30 pm' } }],
  ['No, keep our recipes instead', { change: { job: 'Keep our recipes.' } }],
  ['Instead of coffee, serve tea', 'more'],
  ['Its job is to keep recipes', { change: { job: 'Keep recipes.' } }],
  ['call it Greta pls', { change: { name: 'Greta' } }],
  ['Call it Otis and make it', { change: { name: 'Otis' }, act: 'make' }],
  ['Make it funny. Now make it!', { change: { tone: 'Funny.' }, act: 'make' }],
  ['can you make it funnier?', { change: { tone: 'Funnier.' } }],
  ['Post them at noon', { change: { time: 'Post them at noon' } }],
  ['No, books instead of films', { change: { swap: { from: 'films', to: 'books' } } }],
  ['Not films, but books', { change: { swap: { from: 'films', to: 'books' } } }],
  ['It should stop posting every day', { ends: 'posting every day' }],
  ['Undo that', { said: 'talk' }],
  ['Could you rename it?', { said: 'talk' }],
  ["That's not what I meant", { said: 'talk' }],
])('of a bot with a job, “%s” means %o', (line, wish) => {
  // The word 'more' stands for a line whose text isn't compared, only that it adds to the job and
  // does nothing else to the change.
  if (wish === 'more') expect(Object.keys(readWish(line, true).change ?? {})).toEqual(['more']);
  else expect(readWish(line, true)).toEqual(wish);
});
