/*
 * Shows what bots ask and do at the screen, once with ordinary text and once with a very long
 * name. The handlers are stubs, so answering, keeping or reverting changes no data here.
 */
import { BotScreenAsk } from '#storybook/src/components/app/bot-screen/bot-screen-ask.tsx';
import { BotScreenNotices } from '#storybook/src/components/app/bot-screen/bot-screen-notices.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Shared by the callbacks that return nothing; undo has its own async stub, so its caller gets a
 * promise that resolves.
 */
const nothing = () => {};

/**
 * Thirty-two wide letters with no space, so a line can't wrap between words and the layout has to
 * cut or break it.
 */
const NAME = 'W'.repeat(32);

/**
 * The second wish holds the long name twice, 64 letters plus its other words.
 */
export const examples: Examples = {
  'A bot asks at the screen': () => (
    <div className="grid grid-cols-1 gap-2">
      <BotScreenAsk
        bot="Pip"
        wish="press “Remove”"
        sentence="Removes your profile picture"
        onAnswer={nothing}
      />
      <BotScreenAsk
        bot={NAME}
        wish={`change “${NAME}” to “${NAME}”`}
        sentence="Renames this channel for everybody"
        onAnswer={nothing}
      />
    </div>
  ),
  'What bots do at the screen': () => (
    <BotScreenNotices
      suggestions={[
        { id: 'note', bot: 'Pip', note: 'a calmer look', count: 2, keep: nothing, revert: nothing },
        { id: 'none', bot: NAME, note: '', count: 1, keep: nothing, revert: nothing },
      ]}
      undo={{ bots: 'Pip', count: 2, undo: async () => {}, dismiss: nothing }}
      uses={[{ messageId: 'm', bot: 'Pip', stop: nothing }]}
    />
  ),
};
