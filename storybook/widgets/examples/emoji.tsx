/*
 * Shows picking an emoji from end to end: the popover and the strip of recent emoji both write to
 * one state, and the output between them draws the latest pick. ServerEmoji wraps all of it, so
 * the custom list in OWN is provided to each of them.
 */
import { Smile } from 'lucide-react';
import { useState } from 'react';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import { EmojiPopover } from '#storybook/src/components/app/emoji/emoji-popover.tsx';
import { ReactionStrip } from '#storybook/src/components/app/emoji/reaction-strip.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useRecentEmoji } from '#storybook/src/hooks/use-recent-emoji.ts';
import { ServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
import type { Examples } from '#storybook/widgets/example.ts';
import { maud } from '#storybook/widgets/people.ts';

/**
 * The fallback keeps url a string when the person has no image.
 */
const OWN = [{ name: 'pot', url: maud.image ?? '' }];

function Picking() {
  // Starts with the name from OWN between colons, so a custom emoji is on show before the first
  // pick. Renaming the entry in OWN means changing this too.
  const [picked, setPicked] = useState(':pot:');
  return (
    <ServerEmoji value={OWN}>
      <div className="flex items-center gap-3">
        <EmojiPopover
          align="start"
          onPick={setPicked}
          trigger={
            <Button variant="ghost" size="icon" aria-label="Add an emoji">
              <Smile />
            </Button>
          }
        />
        <output aria-label="Picked" className="text-heading">
          <Emoji emoji={picked} />
        </output>
        <ReactionStrip emoji={useRecentEmoji(5)} onReact={setPicked} />
      </div>
    </ServerEmoji>
  );
}

export const examples: Examples = { Emoji: Picking };
