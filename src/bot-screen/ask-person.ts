import { type ScreenAsk, screenState } from '#src/bot-screen/state.ts';

let count = 0;

/** Asks the person at this screen. Whatever ends the signal is a no; only the first answer counts. */
export function askPerson(
  question: Omit<ScreenAsk, 'id' | 'answer'>,
  signal: AbortSignal,
): Promise<boolean> {
  return new Promise((resolve) => {
    const id = ++count;
    const answer = (yes: boolean) => {
      signal.removeEventListener('abort', refuse);
      screenState.set({ asks: screenState.get().asks.filter((ask) => ask.id !== id) });
      resolve(yes);
    };
    const refuse = () => answer(false);
    if (signal.aborted) return resolve(false);
    signal.addEventListener('abort', refuse);
    screenState.set({ asks: [...screenState.get().asks, { ...question, id, answer }] });
  });
}
