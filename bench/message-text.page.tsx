/** From a message's text to the page: ordinary ones, and those made to keep the page busy. */
import MarkdownIt from 'markdown-it';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { type Bench, compare, type Figure, median } from '#bench/figure.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import { renderTree } from '#common/texts/markdown/render.ts';
import { mentionOf } from '#src/chat/lines/mention-of.ts';
import { createGrowingText } from '#storybook/src/lib/message-text/growing-text.ts';
import { messageTree } from '#storybook/src/lib/message-text/message-tree.ts';
import { HOSTILE_TEXTS } from '#storybook/src/lib/message-text/testing/hostile-texts.ts';

/**
 * An odd number, so the median is one measured time, the fifth of nine, and not a mean of two.
 */
const ROUNDS = 9;

/**
 * Puts many marks of the dialect into one short message: bold, a spoiler, a channel link, a bare
 * address, a quote and a task list.
 */
const ORDINARY = `Morning **all**, the ||surprise|| is in [#general](channel:c1): https://a.test/b
> who wants to join?
- [x] cake
- [ ] \`candles\``;

/** As long as a bot's reply may be. */
const replyOf = (part: string, begin = '') => (begin + part.repeat(400)).slice(0, 16_000);

/**
 * The repeated parts all come to more than 16,000 characters, so each reply is cut to exactly
 * that. The list, for one, has 45 characters a line, and 400 lines would make 18,000. The cut may
 * fall in the middle of a line.
 */
const REPLIES = {
  'of many blocks': replyOf(`Some **words** and \`code\`, with [a link](https://a.test).

- one
- two

\`\`\`js
const a = 1;
function b() {
  return a;
}
\`\`\`

`),
  'that is one list': replyOf('- Some **words** and `code`, then more words\n'),
  'that is one table': replyOf(
    '| Some **words** | `code` | then more words |\n',
    '| a | b | c |\n| - | - | - |\n',
  ),
};

/** Everybody on a large server. */
const mention = mentionOf(Array.from({ length: 5_000 }, (_, at) => `${at.toString(36)}_p`));

const bench: Bench = async () => {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  // Draws at once, so that the time is taken after React has put the messages into the page. A
  // text without a tree is shown as it is.
  const show = (texts: string[]) =>
    flushSync(() =>
      root.render(
        texts.map((text, at) => {
          const tree = messageTree(text, { mention });
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          return <div key={at}>{tree ? renderTree(tree) : text}</div>;
        }),
      ),
    );

  // The number at the end makes the 200 texts differ from one another.
  const many = Array.from({ length: 200 }, (_, at) => `${ORDINARY} ${at}`);
  const bare = new MarkdownIt({ linkify: true });
  const figures: Figure[] = [
    {
      name: '200 ordinary messages',
      unit: 'ms',
      ...(await compare(
        ROUNDS,
        () => {
          root.render(null);
          show(many);
        },
        () => {
          root.render(null);
          const box = document.createElement('div');
          // The other side makes one string of HTML and lets the browser parse it, without React.
          box.innerHTML = many.map((text) => bare.render(text)).join('');
          host.after(box);
          box.remove();
        },
      )),
    },
  ];

  for (const [name, text] of Object.entries(REPLIES)) {
    figures.push({
      name: `16,000 characters ${name}, in 400 pieces, beside reading them once`,
      unit: 'ms',
      ...(await compare(
        ROUNDS,
        () => {
          // A reader gets the whole text so far, not just the new piece: 40 characters, then 80,
          // up to 16,000 in the 400th call. Each run makes a new reader, so that none starts with
          // what an earlier run has read.
          const read = createGrowingText({});
          for (let end = 40; end <= text.length; end += 40) read(text.slice(0, end));
        },
        () => messageTree(text),
      )),
    });
  }

  for (const [name, text] of Object.entries(HOSTILE_TEXTS)) {
    const shown: number[] = [];
    const previewed: number[] = [];
    const grown: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Emptied before the clock starts, so the time covers a fresh mount and not a change to the
      // last round's text.
      flushSync(() => root.render(null));
      const begun = performance.now();
      show([text]);
      // Ends the first stage and begins the second, as `read` does for the second and third, so
      // the three times follow each other without a gap.
      const drawn = performance.now();
      snippet(text);
      const read = performance.now();
      // A new reader that gets the whole text in a single call, unlike the replies above, which
      // arrive in pieces.
      createGrowingText({})(text);
      shown.push(drawn - begun);
      previewed.push(read - drawn);
      grown.push(performance.now() - read);
    }
    // Three figures for each text, with nothing to compare them to. All nine rounds count here,
    // the first one too.
    figures.push({ name: `${name}, shown`, ours: median(shown), unit: 'ms' });
    figures.push({ name: `${name}, as a preview`, ours: median(previewed), unit: 'ms' });
    figures.push({ name: `${name}, while it is written`, ours: median(grown), unit: 'ms' });
  }
  root.unmount();
  return figures;
};

export default bench;
