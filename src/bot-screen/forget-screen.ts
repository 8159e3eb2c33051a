import { screenState } from '#src/bot-screen/state.ts';
import { forgetSuggestions } from '#src/bot-screen/suggestions.ts';
import { forgetUndo } from '#src/bot-screen/undo.ts';

/** The person has gone: nothing that bots asked them or changed for them is anybody else's. */
export function forgetScreen() {
  for (const { answer } of screenState.get().asks) answer(false);
  forgetSuggestions();
  forgetUndo();
}
