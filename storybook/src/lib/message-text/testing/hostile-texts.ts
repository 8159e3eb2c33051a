/** Texts as long as a message may be, each made to keep a parser or the page busy. */
const LENGTH = 16_000;

/**
 * Only whole repeats go in, so the result can fall a little short of LENGTH but never passes it
 * while `end` fits. A coloured hand takes 4 UTF-16 units, so with the end 'a' there are
 * floor(15,999 / 4) = 3,999 hands and 15,997 units in all. An empty `text` would divide by zero
 * and make `repeat` throw.
 */
const fill = (text: string, end = '') =>
  text.repeat(Math.floor((LENGTH - end.length) / text.length)) + end;

/**
 * Where something stands before a filled part, `slice` takes room from that part. The line
 * "```markdown" with its break has 12 characters, and `slice(12)` drops three whole "[a](", which
 * makes 16,000 again.
 */
export const HOSTILE_TEXTS = {
  pipes: fill('|'),
  'quote marks': fill('>'),
  blanks: fill('\t', 'a'),
  'quotes 32 deep, blank lines between': fill(`${'>'.repeat(32)}\n\n`),
  'quotes 32 deep, with text and code': fill(`${'>'.repeat(32)}a\n\n`, '`b`'),
  'a deep quote of everything': `>>> ${'>'.repeat(28)}\`a\`\n${fill('a\n').slice(40)}`,
  'emphasis opened a thousand times': `${'*a **b '.repeat(1000)}${'c** d*'.repeat(1000)}`,
  'stars around a letter': `${'*'.repeat(7_999)}a${'*'.repeat(7_999)}`,
  'coloured hands and a letter': fill('👍🏽', 'a'),
  'coloured hands': fill('👍🏽'),
  bars: fill('||a'),
  'open brackets': fill('['),
  'nested pictures': `${'!['.repeat(5_000)}${'](a)'.repeat(1_500)}`,
  'pieces of code that never end': fill('`a``b'),
  'a wide table with short rows': `${'|a'.repeat(500)}|\n${'|-'.repeat(500)}|\n${fill('a\n').slice(2_002)}`,
  'one long address, referred to often': `[a]: /${'u'.repeat(8_000)}\n\n${'[a]'.repeat(2_600)}`,
  'web addresses': fill('www.a.test '),
  'notes within notes': fill('[^a]: [^a] '),
  'lists in lists': fill('- - - - a\n'),
  'empty lines of code': fill('-# a\n`\n'),
  backslashes: fill('\\', '|'),
  mentions: fill('@'),
  references: fill('[@a](person:a'),
  'brackets in fenced markdown': `\`\`\`markdown\n${fill('[a](').slice(12)}`,
  'scripts in fenced HTML': `\`\`\`html\n${'<script>'.repeat(370)}`,
  'scripts in many fences': fill(`\`\`\`html\n${'<script>'.repeat(370)}\n\`\`\`\n`),
  'what nobody said': fill('[a]: b\n'),
  'a long word in fenced code': `\`\`\`ini\n${'a'.repeat(2_990)}`,
};
