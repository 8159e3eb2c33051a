/** What a quiz begins with. The answers stay hidden until somebody presses them. */
export const TRIVIA = [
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
