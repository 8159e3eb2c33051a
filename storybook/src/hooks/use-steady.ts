import { type KeyboardEvent, type MouseEvent, useLayoutEffect, useState } from 'react';

/** Whoever pressed what stood here before has let go by then. */
const STEADY_MS = 500;

/**
 * Keeps a press that was meant for a question from answering the one that has taken its place: a double
 * click, a held key, or a press in the moment in which somebody else was faster.
 *
 * `asked` names what is asked. `moved` is set where the person themselves went there. Until it is
 * `steady`, the questions have to say that they can't be pressed.
 */
export function useSteady(asked: string, moved = false) {
  const [known, setKnown] = useState<string>();
  const steady = known === asked;
  // biome-ignore lint/correctness/useExhaustiveDependencies: how they came counts as they come
  useLayoutEffect(() => {
    if (moved) return setKnown(asked);
    const timer = setTimeout(() => setKnown(asked), STEADY_MS);
    return () => clearTimeout(timer);
  }, [asked]);
  const hold = (event: MouseEvent | KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  return {
    steady,
    guard: {
      onClickCapture(click: MouseEvent) {
        if (click.detail > 1 || !steady) hold(click);
      },
      onKeyDownCapture(press: KeyboardEvent) {
        if (press.repeat && press.key === 'Enter') hold(press);
      },
    },
  };
}
