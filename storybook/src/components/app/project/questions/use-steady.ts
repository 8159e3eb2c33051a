import { type KeyboardEvent, type MouseEvent, useLayoutEffect, useRef } from 'react';

/** Whoever pressed what stood here before has let go by then. */
const STEADY_MS = 500;

/**
 * Keeps a press that was meant for a question from answering the one that has taken its place: a double
 * click, a held key, or a press in the moment in which somebody else was faster.
 *
 * `asked` names what is asked. `moved` is set where the person themselves went there.
 */
export function useSteady(asked: string, moved = false) {
  const since = useRef(Number.NEGATIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: how they came counts as they come
  useLayoutEffect(() => {
    since.current = moved ? Number.NEGATIVE_INFINITY : performance.now();
  }, [asked]);
  const isSteady = () => performance.now() - since.current > STEADY_MS;
  const hold = (event: MouseEvent | KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  return {
    isSteady,
    guard: {
      onClickCapture(click: MouseEvent) {
        if (click.detail > 1 || !isSteady()) hold(click);
      },
      onKeyDownCapture(press: KeyboardEvent) {
        if (press.repeat && press.key === 'Enter') hold(press);
      },
    },
  };
}
