import { announce } from '#weftkit/core/foundation/focus/announce.ts';

/** Speaks all that happens in one turn as one message: a second one would cut the first short. */
export function createSpeech(element: () => HTMLElement | undefined) {
  const messages: string[] = [];
  return (message: string) => {
    if (messages.push(message) > 1) return;
    queueMicrotask(() =>
      announce(messages.splice(0).join('. '), { doc: element()?.ownerDocument }),
    );
  };
}
