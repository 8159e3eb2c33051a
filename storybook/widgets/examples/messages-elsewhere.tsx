/*
 * Shows messages as they appear outside their channel, as cards, along with the line that says who
 * is typing. People's looks are mostly built from a bare name by look, and the card handlers do
 * nothing.
 */
import { MessageCard } from '#storybook/src/components/app/panels/message-card.tsx';
import { TypingLine } from '#storybook/src/components/app/typing-line.tsx';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import { ContextMenuItem } from '#storybook/src/components/ui/context-menu.tsx';
import { initials } from '#storybook/src/lib/look/initials.ts';
import { tint } from '#storybook/src/lib/look/tint.ts';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Works from the name alone. map also passes an index and the array, but the single parameter
 * ignores them, so look can be handed to map directly.
 */
const look = (name: string) => ({ name, initials: initials(name), tint: tint(name) });
const nothing = () => {};

export const examples: Examples = {
  // The first card's words hold "lend", which is only the start of "lending" in its text. The
  // second card strains the layout: a run of 90 letters with no place to break, a right-to-left
  // line, five lines in all and a long file name. Its time is 200,000,000 ms back, about 2.3 days.
  MessageCard: () => (
    <div className="grid grid-cols-1 gap-1.5">
      <WithMenu menu={<ContextMenuItem>Open</ContextMenuItem>}>
        <div>
          <MessageCard
            author={look('Maud Okafor')}
            at={Date.now()}
            text={'Could you take the **lending desk** on Saturday?\nJoe has his exam.'}
            channel="tool-library · Harbour Lane Workshop"
            thread="Damp in the tool store"
            words={['lend']}
            onClick={nothing}
          />
        </div>
      </WithMenu>
      <MessageCard
        author={look('يوسف حداد')}
        at={Date.now() - 200_000_000}
        text={`${'x'.repeat(90)}\nسأحضر لوح البلوط غداً.\nthree\nfour\nfive`}
        files={['shelf.png', 'a-list-of-planes-with-a-long-name.pdf']}
        channel="@Thursday rowers"
        dm
        onClick={nothing}
      />
    </div>
  ),

  // Covers two, six and one typing. The bot is written out in full because look supplies neither
  // bot nor seed.
  TypingLine: () => (
    <div className="grid grid-cols-1 gap-2">
      <TypingLine who={['Tomasz Wójcik', '木村 さくら'].map(look)} />
      <TypingLine who={['Ann', 'Bo', 'Cy', 'Di', 'Ed', 'Flo'].map(look)} />
      <TypingLine who={[{ name: 'Pip', bot: true, seed: 'pip' }]} />
    </div>
  ),
};
