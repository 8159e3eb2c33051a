/**
 * Shows an option without choosing it: by hovering, by the focus, or by sliding a pressed pointer over
 * a row of them. Enter, Space or the release chooses.
 */
import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { swallowNextClick } from '#weftkit/core/foundation/drag-and-drop/swallow-click.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import { storeKey } from '#weftkit/core/foundation/kernel/store-key.ts';
import { isWithin, type Point } from '#weftkit/core/foundation/platform/box.ts';

type PreviewOptions<State> = {
  /** The state key of the option that is shown. */
  readonly key: keyof State & string;
  /** The slot whose elements are the options. */
  readonly slot: string;
  /** Writes the option that is shown, where the state key alone won't do. */
  readonly set?: (option: string | null, details: GivenDetails) => boolean;
  readonly label?: (option: string) => string;
  /** What screen readers hear when the keyboard shows an option. */
  readonly message?: (label: string) => string;
  readonly disabled?: (option: string) => boolean;
  /** The chosen option, which shows anyway. */
  readonly value?: () => string | null | undefined;
  readonly choose: (option: string, details: GivenDetails) => boolean;
};

export function createPreview<State extends object>(
  context: Pick<PrimitiveContext<never, State>, 'store' | 'parts' | 'onDestroy'>,
  options: PreviewOptions<State>,
) {
  const shown = storeKey<string, State>(context.store, options.key);
  const drags = createDragSession(context.onDestroy);
  let dragging = false;

  const isDisabled = (option: string) => options.disabled?.(option) ?? false;
  const isChosen = (option: string) => option === options.value?.();

  function set(option: string | null, details: GivenDetails) {
    if (option === shown.get()) return false;
    if (options.set) return options.set(option, details);
    shown.set(option);
    return true;
  }

  function show(option: string | undefined, given: Partial<GivenDetails> = {}) {
    const details = { reason: 'imperative', ...given };
    const target = option === undefined || isDisabled(option) || isChosen(option) ? null : option;
    if (!set(target, details)) return false;
    if (target !== null && details.reason === 'list-navigation') {
      const label = options.label?.(target) ?? target;
      announce(options.message?.(label) ?? `Previewing ${label}. Enter to keep it.`);
    }
    return true;
  }

  const clear = (given: Partial<GivenDetails> = {}) =>
    set(null, { reason: 'imperative', ...given });

  function choose(option = shown.get() ?? undefined, given: Partial<GivenDetails> = {}) {
    if (option === undefined || isDisabled(option)) return false;
    const details = { ...given, reason: 'item-press' };
    const chosen = options.choose(option, details);
    clear(details);
    return chosen;
  }

  return {
    show,
    clear,
    choose,
    /** Whether a pressed pointer is sliding over the options. */
    dragging: () => dragging,

    /** `surface` is what holds the options. */
    pointerdown(press: PointerEvent, option: string, surface: HTMLElement) {
      if (!drags.accepts(press)) return;
      press.preventDefault();
      // Read once: an option that grows while it's shown would push the others from under the pointer.
      const boxes = elements(context, options.slot).map(({ el, key }) => ({
        key,
        box: el.getBoundingClientRect(),
      }));
      const optionAt = (point: Point) => boxes.find(({ box }) => isWithin(point, box))?.key;
      let over: string | undefined = option;
      dragging = true;
      show(option, { reason: 'item-hover', event: press });

      drags.start(surface, press, {
        cancelOnEscape: true,
        onMove({ x, y, event }) {
          over = optionAt({ x, y });
          show(over, { reason: 'item-hover', event });
        },
        onEnd(event, canceled) {
          dragging = false;
          // The release has chosen already.
          swallowNextClick(surface.ownerDocument, canceled, press.pointerId);
          if (canceled || over === undefined) clear({ reason: 'focus-out', event });
          else if (isChosen(over) || !choose(over, { event }))
            clear({ reason: 'item-press', event });
        },
      });
    },

    /** Tells whether the key was for the option. */
    keydown(event: KeyboardEvent, option: string) {
      if (event.defaultPrevented) return false;
      if (event.key === 'Escape') {
        if (!clear({ reason: 'escape-key', event })) return false;
      } else if (event.key !== 'Enter' && event.key !== ' ') {
        return false;
      } else if (!event.repeat) {
        // A key that is held would take its choice back.
        choose(shown.get() ?? option, { event });
      }
      event.preventDefault();
      return true;
    },
  };
}
