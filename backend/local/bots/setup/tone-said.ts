const MANNERS =
  `brief|brisk|bright|calm|careful|casual|caring|chatty|cheeky|cheerful|clear|concise|cool|cosy|cute|
  deadpan|direct|dramatic|dry|easy|encouraging|enthusiastic|excited|firm|formal|friendly|fun|funny|gentle|
  grumpy|gruff|happy|helpful|honest|humble|informal|kind|lively|long|loud|mean|modest|mysterious|neutral|
  nice|old-fashioned|patient|playful|plain|poetic|polite|positive|professional|quiet|relaxed|rude|sad|
  sarcastic|serious|short|silly|simple|sober|soft|solemn|stern|strict|sweet|terse|thoughtful|upbeat|warm|
  weird|wise|witty|wordy|young|
  briefer|brighter|calmer|clearer|cooler|cuter|drier|firmer|friendlier|funnier|gentler|happier|kinder|
  livelier|longer|louder|meaner|nicer|plainer|quieter|ruder|sadder|shorter|sillier|simpler|softer|sterner|
  stricter|sweeter|warmer|weirder|wiser|wittier`.replace(/\s+/g, '');

const HOW = `(?:(?:an? (?:bit|little)|much|very|really|rather|quite|so|always|not|too|less|more|and|but) )*(?:${MANNERS})`;
const ALL = `${HOW}(?:,? ${HOW})*`;

/** "Be kind to the new people and tell them the rules" is a job. */
const END =
  '(?: (?:to|with) (?:people|everybody|everyone|us|me|them))?(?:,? (?:please|pls)| instead)?[\\s.!?]*$';
const FIRST = '^(?:(?:and|but|please|also|then|no|ok|yes|can you|could you)[\\s,]+)*';

const NAMED = new RegExp(
  `${FIRST}(?:(?:the|its|his|her) )?tone(:| is| should be| must be)\\s*(.+)$`,
  'isu',
);
const DESCRIBED = new RegExp(
  `${FIRST}(?:(?:(?:make|keep) (?:it|him|her|them|the tone)|(?:it|he|she|they) (?:should|must|could|can))(?: (?:be|sound|talk|speak|write|answer))?|be|sound|talk|speak|write|answer)? ?(${ALL}|(?<=(?:be|sound|talk|speak|write|answer) )(?:more )?like .+?)${END}`,
  'isu',
);

/** How a bot is to write, where a sentence says just that. Most of it is read only of a bot with a job. */
export function toneSaid(text: string, hasJob: boolean): string | undefined {
  const [, told, named] = NAMED.exec(text) ?? [];
  if (named && (hasJob || told === ':')) return named;
  return hasJob ? DESCRIBED.exec(text)?.[1] : undefined;
}
