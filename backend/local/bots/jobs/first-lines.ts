/**
 * What bots can say on their first day, by what their job speaks of. The lines go onto the bot's list, where
 * people change them.
 */
export type Topic = {
  /** One of its lines: "a trivia question". */
  one: string;
  /** What people call them, in a job and when they ask for one. */
  words: RegExp;
  /**
   * Each entry is said as it stands, so an answer has to be in the same string as its question.
   */
  lines: string[];
};

/**
 * Question, space, then the answer between double bars at the very end. The test for the evening
 * question matches this shape, so a new line has to keep it.
 */
const TRIVIA = [
  'Which metal is liquid at room temperature? ||Mercury||',
  'How many hearts does an octopus have? ||Three||',
  'Which planet turns on its side? ||Uranus||',
  'What is the only even prime number? ||Two||',
  'Which sea has no coast? ||The Sargasso Sea||',
  'What do you call a group of crows? ||A murder||',
  'Which language has the most native speakers? ||Mandarin Chinese||',
  'How many strings does a violin have? ||Four||',
  'Which is the smallest bone of the human body? ||The stirrup, in the ear||',
  'What is the longest river of Europe? ||The Volga||',
  'Which gas do plants take from the air? ||Carbon dioxide||',
  'How many sides does a snowflake have? ||Six||',
  'Which fruit has its seeds on the outside? ||The strawberry||',
  'What colour is a polar bear’s skin? ||Black||',
];

/**
 * The full stop belongs inside the bars, with the punch line. Jokes come first among the topics,
 * so a job that asks for jokes and facts gets jokes.
 */
const JOKES = [
  'Why did the bicycle fall over? ||It was two tired.||',
  'What do you call a sleeping dinosaur? ||A dino-snore.||',
  'Why was the maths book sad? ||It had too many problems.||',
  'What do you call cheese that isn’t yours? ||Nacho cheese.||',
  'Why can’t a nose be twelve inches long? ||Then it would be a foot.||',
  'What did one wall say to the other? ||I’ll meet you at the corner.||',
  'Why did the scarecrow win a prize? ||He was outstanding in his field.||',
  'What has four wheels and flies? ||A bin lorry.||',
  'How do you make an octopus laugh? ||With ten-tickles.||',
  'Why don’t eggs tell jokes? ||They would crack up.||',
];

/**
 * Built like the trivia, with the answer in bars and without a full stop. A “quiz of riddles” ends
 * up here, since riddles are tried before trivia.
 */
const RIDDLES = [
  'What has keys but opens no door? ||A piano||',
  'What gets wetter the more it dries? ||A towel||',
  'What has a neck but no head? ||A bottle||',
  'What goes up and never comes down? ||Your age||',
  'What can you catch but not throw? ||A cold||',
  'What has hands but can’t clap? ||A clock||',
  'What is full of holes and still holds water? ||A sponge||',
  'The more you take, the more you leave behind. What are they? ||Footsteps||',
  'What has one eye and can’t see? ||A needle||',
  'What belongs to you, but others use it more? ||Your name||',
];

/**
 * Plain statements with nothing to hide, so they have no bars. The topic needs “fact” or “facts”
 * as a whole word: a job about a factory doesn't get them.
 */
const FACTS = [
  'Honey keeps for thousands of years.',
  'Bananas are berries, and strawberries are not.',
  'A day on Venus is longer than its year.',
  'Sea otters hold hands while they sleep.',
  'Wombats leave droppings in the shape of cubes.',
  'Sound travels about four times as fast in water as in air.',
  'Butterflies taste with their feet.',
  'There are more trees on Earth than stars in our galaxy.',
  'Sloths can hold their breath for longer than dolphins.',
  'A bolt of lightning is hotter than the surface of the sun.',
];

/**
 * Jobs rarely call these by one name, so the pattern also takes word beginnings: “motivate us” and
 * “something inspiring” both lead here.
 */
const SAYINGS = [
  'Many hands make light work.',
  'A smooth sea never made a skilled sailor.',
  'Fall seven times, stand up eight.',
  'Little strokes fell great oaks.',
  'Measure twice, cut once.',
  'The best time to plant a tree was twenty years ago. The second best is now.',
  'Slow and steady wins the race.',
  'Where there is a will, there is a way.',
  'A problem shared is a problem halved.',
  'Every journey begins with a first step.',
];

/**
 * Open questions for people to answer among themselves, so no solution follows. Their topic is
 * tried last and wants more than the bare word: “a question” or “question of the day” fits,
 * “answer my questions” doesn't.
 */
const QUESTIONS = [
  'What made you smile this week?',
  'Which meal could you eat every day?',
  'What would you like to learn next?',
  'Which place would you show to a friend who visits you?',
  'What is the best thing that you ever found by chance?',
  'Which song is always too short?',
  'What were you sure of as a child that turned out wrong?',
  'Tea, coffee or something else entirely?',
  'Which small thing makes a day better?',
  'What would you do with an hour more each day?',
];

/**
 * Each speaks to a single reader as “you” and names nobody, so it suits whoever reads it.
 * “Compliments” or “encourage” in a job leads here, but “be kind” doesn't, as the pattern wants
 * “kind word”.
 */
const KIND_WORDS = [
  'Somebody here is glad that you joined.',
  'You ask good questions. Keep asking.',
  'Whatever you got done today was enough.',
  'You make this place better.',
  'Your patience doesn’t go unnoticed.',
  'It’s good to have you around.',
  'You know more than you think.',
  'Take a break. You have earned it.',
];

/** The first whose words a job has. */
const TOPICS: Topic[] = [
  { one: 'a joke', words: /\b(?:jokes?|puns?|funny (?:one|thing)s?)\b/i, lines: JOKES },
  { one: 'a riddle', words: /\b(?:riddles?|brain ?teasers?)\b/i, lines: RIDDLES },
  { one: 'a trivia question', words: /\b(?:trivia|quiz(?:zes)?)\b/i, lines: TRIVIA },
  { one: 'a fact', words: /\bfacts?\b/i, lines: FACTS },
  {
    one: 'a saying',
    words: /\b(?:quotes?|quotations?|sayings?|proverbs?|motivat\w+|inspir\w+|wisdom)\b/i,
    lines: SAYINGS,
  },
  {
    one: 'some kind words',
    words: /\b(?:compliments?|kind words?|encourag\w+|affirmations?)\b/i,
    lines: KIND_WORDS,
  },
  {
    one: 'a question',
    words:
      /\b(?:ice-?breakers?|conversation starters?|questions? (?:of the day|each|every|a day|to)|(?:a|one|some) (?:daily |good |fun )?questions?)\b/i,
    lines: QUESTIONS,
  },
];

/**
 * The order of the topics decides. “Post a trivia question every evening” fits both trivia and the
 * open questions (“question every”), and trivia wins because it stands earlier. Without any match
 * the result is undefined. The patterns have no g flag, so a test leaves no position behind for
 * the next one.
 */
export const topicOf = (job: string): Topic | undefined =>
  TOPICS.find(({ words }) => words.test(job));
