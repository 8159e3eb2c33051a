type EventsOf<Target extends EventTarget> = Target extends Window
  ? WindowEventMap
  : Target extends Document
    ? DocumentEventMap
    : Target extends HTMLElement
      ? HTMLElementEventMap
      : Record<string, Event>;

/** Adds a listener and gives its removal. */
export function on<Target extends EventTarget, Type extends keyof EventsOf<Target> & string>(
  target: Target,
  type: Type,
  listener: (event: EventsOf<Target>[Type]) => void,
  options?: AddEventListenerOptions | boolean,
) {
  const heard = listener as (event: Event) => void;
  target.addEventListener(type, heard, options);
  return () => target.removeEventListener(type, heard, options);
}

/** Whether the person made the event, not a script. */
export const trusted = (event: Event) => event.isTrusted;

export const selectEvent = () => new Event('select', { cancelable: true });

/** What tells a key press that an input method took for itself. */
export type ComposingPress = Partial<Pick<KeyboardEvent, 'isComposing' | 'keyCode'>>;

/** Key presses that go into an unfinished word; some input methods tell it by the code alone. */
export function isComposing(event: ComposingPress | { readonly nativeEvent: ComposingPress }) {
  const native = 'nativeEvent' in event ? event.nativeEvent : event;
  return native.isComposing === true || native.keyCode === 229;
}
