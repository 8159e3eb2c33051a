/** For the app: hearing the changes in one part of the page, and finding a component's element. */
import {
  type AgentChange,
  type BoundPart,
  elementsOf,
  listen,
} from '#weftkit/core/page/observe/registry.ts';

export type Within = Element | null | undefined | (() => Element | null | undefined);

type ObserveOptions = {
  /** The whole page without it. */
  readonly within?: Within;
  /** Also hears the steps of a gesture, such as a slider's drag, not only its end. */
  readonly live?: boolean;
};

export function observe(
  listener: (change: AgentChange) => void,
  { live = false, ...options }: ObserveOptions = {},
) {
  const isEverywhere = options.within === undefined;
  return listen((change, parts) => {
    if (isEverywhere || isWithin(options.within, parts)) listener(change);
  }, live);
}

/** The outermost element of a component. */
export function elementOf(ref: string): HTMLElement | undefined {
  const elements = elementsOf(ref);
  return (
    elements.find((element) =>
      elements.every((other) => other === element || !other.contains(element)),
    ) ?? elements[0]
  );
}

function isWithin(within: Within, parts: readonly BoundPart[]) {
  const root = typeof within === 'function' ? within() : within;
  return !!root && parts.some(({ el }) => root.contains(el));
}
