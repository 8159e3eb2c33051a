/** What a toolbar knows of its items, and how the focus moves among them. */
import { type ButtonElement, noteElement } from '#weftkit/core/components/button/button-element.ts';
import { fieldKeeps, placeCaret } from '#weftkit/core/components/toolbar/toolbar-fields.ts';
import { type Orientation, stepFor } from '#weftkit/core/foundation/focus/collection.ts';
import { createRovingFocus } from '#weftkit/core/foundation/focus/roving-focus.ts';
import {
  createScope,
  type MemberProps,
  memberDisabled,
  memberFocusable,
  type RovingScope,
} from '#weftkit/core/foundation/focus/roving-scope.ts';
import { isDisabled as isToolbarDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { PartView } from '#weftkit/core/foundation/kernel/slot.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

export type ToolbarState = {
  orientation: Orientation;
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  /** The key of the item that Tab reaches. */
  stop: string | null;
  /** What the items' elements are, where they aren't native buttons. */
  elements: { readonly [key: string]: ButtonElement };
  bound: boolean;
};

export type ItemProps = {
  readonly disabled?: boolean | undefined;
  /** False takes the item out of reach while it's disabled. */
  readonly focusableWhenDisabled?: boolean | undefined;
  readonly groupDisabled?: boolean | undefined;
};

/** Whether a text field needs a key for itself. */
type KeepsKey = (element: Element, key: string) => boolean;

/** The keys that would use an item. A disabled one passes on only the arrows. */
const usingKeys = ['Enter', ' ', 'ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'];

export const isDisabled = (state: ToolbarState, { disabled, groupDisabled }: ItemProps) =>
  disabled || groupDisabled || isToolbarDisabled(state);

/** Who uses a keyboard is to find disabled items as well, and learn that they exist. */
export const isFocusable = (state: ToolbarState, props: ItemProps) =>
  !isDisabled(state, props) || props.focusableWhenDisabled !== false;

export function toolbarApi(
  context: PrimitiveContext<{ readonly loop?: boolean | undefined }, ToolbarState>,
) {
  const { store, options } = context;
  const keepers = new WeakMap<Element, KeepsKey>();

  const orientation = () => store.get().orientation;
  const roving = createRovingFocus<ToolbarState, MemberProps>(context, {
    key: 'stop',
    orientation,
    loop: () => options().loop ?? true,
    disabled: memberDisabled,
    focusable: memberFocusable,
  });

  const keydown = (event: KeyboardEvent, element = event.target as HTMLElement) => {
    if (event.shiftKey || (keepers.get(element) ?? fieldKeeps)(element, event.key)) return;
    const move = roving.keydown(event, element);
    const target = move && roving.items().find(({ key }) => key === move.key);
    if (!target) return;
    const step = stepFor(event.key, orientation(), isRTL(element));
    placeCaret(target.el, step === 1 || step === 'last' ? 'end' : 'start');
  };

  const scope = createScope(store, roving, {
    keydown,
    orientation,
    disabled: () => isToolbarDisabled(store.get()),
  });

  return {
    focus: () => roving.focus(),
    internal: {
      orientation,
      scope,
      scopeIn: (groupDisabled: boolean): RovingScope =>
        groupDisabled ? { ...scope, disabled: () => true } : scope,
      isStop: (key: string, enabled: boolean) =>
        scope.claim({ key, props: { disabled: () => !enabled } }),
      keydown,
      setElement: (key: string, element: HTMLElement) => noteElement(store, key, element),

      /** Takes an item in, and keeps it from being used while it's disabled. */
      join(part: PartView<unknown, ItemProps>, element: HTMLElement, keeps?: KeepsKey) {
        const disabled = () => !!isDisabled(store.get(), part.props);
        const focusable = () => isFocusable(store.get(), part.props);
        if (keeps) keepers.set(element, keeps);
        let known = `${disabled()} ${focusable()}`;

        return joinReleases([
          () => keepers.delete(element),
          roving.bind(element, { key: part.key, props: { disabled, focusable } }),
          onProps(part, () => {
            const next = `${disabled()} ${focusable()}`;
            if (next !== known) scope.queueCheck();
            known = next;
          }),
          on(
            element,
            'click',
            (event) => {
              if (!disabled()) return;
              event.preventDefault();
              event.stopImmediatePropagation();
            },
            true,
          ),
          // The press itself still focuses the item.
          on(
            element,
            'pointerdown',
            (event) => {
              if (disabled()) event.stopImmediatePropagation();
            },
            true,
          ),
          on(
            element,
            'keydown',
            (event) => {
              if (!disabled() || !usingKeys.includes(event.key)) return;
              keydown(event, element);
              if (!keeps?.(element, event.key)) event.preventDefault();
              event.stopImmediatePropagation();
            },
            true,
          ),
        ]);
      },
    },
  };
}
