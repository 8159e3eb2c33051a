/*
 * Feeds one long sample through MessageText to show many kinds of markup together, then three
 * short ones: emoji alone, an unclosed bold with a caret, and quote markers 40 deep. MentionCards
 * wraps the long sample and supplies the card for Maud.
 */
import { MentionCards } from '#storybook/src/components/app/message/mention.tsx';
import { MessageText } from '#storybook/src/components/app/message/message-text.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const MENTION = /@(?:Maud|Pip)(?![\p{L}\p{N}_-])/giu;

/**
 * Backticks are escaped because the sample is itself a template literal. Lines start at the margin
 * since indentation would become part of the text.
 */
const TEXT = `The **band saw** is back, with _new tyres_ on both wheels. ~~It tracks.~~ It tracks straight, says @Maud. See [#tool-library](channel:c1) or [the manual](https://a.test/manual), and ||don't read this||.
Press \`Esc\` first.
-# Small print goes here

> The old shelf dropped two chisels on my foot
> 😅

- planes
- [x] chisels
- [ ] spokeshaves

1. sharpen
2. oil

| Tool | Shelf |
| --- | ---: |
| No. 4 | A1 |
| No. 7 | A3 |

\`\`\`ini
# store/logger.conf
pin   = 4      # was 2, which the lamp uses
every = 10min
\`\`\`
سأحضر لوح البلوط غداً.`;

export const examples: Examples = {
  'Message text': () => (
    <MentionCards
      card={(name) => name.toLowerCase() === 'maud' && <p className="p-3">Maud Okafor</p>}
    >
      <MessageText text={TEXT} mention={MENTION} edited />
    </MentionCards>
  ),
  'Message text: emoji, writing, not to be read': () => (
    <div className="grid grid-cols-1 gap-2">
      <MessageText text="🪚 👍🏽" />
      <MessageText text="Four tools are **over" caret />
      <MessageText text={`${'> '.repeat(40)}too deep`} />
    </div>
  ),
};
