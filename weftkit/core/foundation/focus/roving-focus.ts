import {
  moveIndex,
  type Orientation,
  rovingStop,
  stepFor,
} from '#weftkit/core/foundation/focus/collection.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { createOrder } from '#weftkit/core/foundation/kernel/order.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Part } from '#weftkit/core/foundation/kernel/slot.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

/** A part of the component, or whatever else takes part under a key of its own. */
export type RovingMember<Props> = { readonly key: string; readonly props: Props };

type BoundMember<Props> = RovingMember<Props> & { readonly el: HTMLElement };

type RovingMove<Props> = {
  /** Where the focus is among the items, -1 for elsewhere. */
  readonly from: number;
  readonly items: readonly BoundMember<Props>[];
  readonly rtl: boolean;
};

export type RovingOptions<State, Props> = {
  /** The state key that holds the key of the tab stop, null for none. */
  readonly key: keyof State & string;
  /** Whether the stop stays where the focus was last, rather than on the preferred item. */
  readonly remember?: boolean;
  readonly orientation?: () => Orientation | 'both';
  readonly loop?: () => boolean;
  readonly disabled?: (item: RovingMember<Props>) => boolean;
  readonly focusable?: (item: RovingMember<Props>) => boolean;
  readonly preferred?: (item: RovingMember<Props>) => boolean;
  /** Whether an item may show the stop while none is written yet, as in the first render. */
  readonly claims?: (state: State, item: RovingMember<Props>) => boolean;
  /** The index that a key leads to, in place of the arrows, Home and End; nothing for other keys. */
  readonly move?: (event: KeyboardEvent, at: RovingMove<Props>) => number | undefined;
  readonly onItemsChange?: () => void;
};

export type RovingFocus<State extends object, Props> = ReturnType<
  typeof createRovingFocus<State, Props>
>;

/** Makes several items one tab stop, with keys to move among them. */
export function createRovingFocus<State extends object, Props = Record<string, unknown>>(
  context: Pick<PrimitiveContext<never, State>, 'store'>,
  options: RovingOptions<State, Props>,
) {
  const { store } = context;
  const remembers = options.remember ?? true;
  const isDisabled = (item: RovingMember<Props>) => options.disabled?.(item) ?? false;
  const isFocusable = (item: RovingMember<Props>) => options.focusable?.(item) ?? true;

  const members = createOrder<BoundMember<Props>>();
  let remembered: string | null = null;
  let claimant: string | undefined;
  let membersChanged = false;
  let isSettled = false;
  /** The focused stop, for as long as its element may come back under another key. */
  let leaving: BoundMember<Props> | undefined;

  const stopIn = (state: State) => (state[options.key] ?? null) as string | null;
  const write = (key: string | null) => store.set({ [options.key]: key } as Partial<State>);
  const items = () => members.list().filter(isFocusable);

  function stopAt(key: string | null) {
    if (remembers) remembered = key;
    write(key);
  }

  function placeFor(preferred = options.preferred) {
    const candidates = members.list().map((item) => ({
      key: item.key,
      disabled: isDisabled(item),
      focusable: isFocusable(item),
      preferred: preferred?.(item) ?? false,
    }));
    return rovingStop(candidates, remembered);
  }

  function check() {
    if (!leaving) write(placeFor());
  }

  /** Whether the first render already shows the stop: then nobody has to hear of it. */
  const isShown = () =>
    options.claims !== undefined && claimant !== undefined && stopIn(store.get()) === null;

  function settle() {
    if (leaving) return;
    if (isSettled || !isShown()) check();
    isSettled = true;
    if (membersChanged) options.onItemsChange?.();
    membersChanged = false;
  }

  /** Items come, go and change by the hundred. */
  const queueCheck = onceAfterBind(settle);

  store.subscribe((_liveOnly, _delivered, changed) => {
    if (!changed.includes(options.key)) check();
  });

  return {
    /** Takes an element in while it is bound. Gives the way out. */
    bind(element: HTMLElement, item: RovingMember<Props>) {
      const member: BoundMember<Props> = {
        key: item.key,
        el: element,
        get props() {
          return item.props;
        },
      };
      const before = leaving ?? members.get(stopIn(store.get()) ?? '');
      if (before?.el === element && before.key !== member.key && element.matches(':focus')) {
        leaving = undefined;
        stopAt(member.key);
      }
      const releases = [
        members.add(member),
        on(element, 'focusin', () => {
          if (remembers) stopAt(member.key);
        }),
      ];
      if (isPart(item)) releases.push(onProps(item, queueCheck));
      const release = joinReleases(releases);
      membersChanged = true;
      queueCheck();

      return () => {
        if (!releases.length) return;
        if (stopIn(store.get()) === member.key && element.matches(':focus')) {
          leaving = member;
          setTimeout(() => {
            if (leaving !== member) return;
            leaving = undefined;
            settle();
          });
        }
        release();
        if (!members.size()) claimant = undefined;
        membersChanged = true;
        queueCheck();
      };
    },

    tabIndex(state: State, item: RovingMember<Props>): '0' | '-1' {
      const key = stopIn(state);
      if (key !== null) return key === item.key ? '0' : '-1';
      const eligible = options.claims?.(state, item) ?? (!isDisabled(item) && isFocusable(item));
      if (eligible) claimant ??= item.key;
      return eligible && claimant === item.key ? '0' : '-1';
    },

    /** Moves the focus where a key leads. Gives the move, or nothing where there was none. */
    keydown(event: KeyboardEvent, element: HTMLElement) {
      if (event.defaultPrevented || event.altKey) return undefined;
      const all = items();
      const from = all.findIndex(({ el }) => el.contains(element));
      const rtl = isRTL(element);
      const target = all[moveTo(event, { from, items: all, rtl }) ?? -1];
      if (!target) return undefined;
      event.preventDefault();
      const origin = all[from];
      if (target === origin) return undefined;

      target.el.focus();
      if (!target.el.matches(':focus-within')) {
        // Some items can take the focus only once they are rendered as the stop.
        stopAt(target.key);
        setTimeout(() => target.el.focus());
      }
      return { key: target.key, from: origin?.key, shift: event.shiftKey };
    },

    /** Those that can take the focus, in the order of the document. */
    items,

    /** Focuses that item, else the stop, else the first. */
    focus(key?: string) {
      const all = items();
      const find = (wanted: string | null | undefined) => all.find((item) => item.key === wanted);
      (find(key) ?? find(stopIn(store.get())) ?? all[0])?.el.focus();
    },

    /** Makes an item the stop as if it had had the focus. */
    remember(key: string) {
      if (remembers) stopAt(key);
    },

    /** Puts the stop where it belongs. */
    check,

    /** Where the stop would be if others were preferred; nothing while none of those is bound. */
    stopFor(preferred: (item: RovingMember<Props>) => boolean) {
      return members.list().some(preferred) ? placeFor(preferred) : undefined;
    },
  };

  function moveTo(event: KeyboardEvent, at: RovingMove<Props>) {
    if (options.move) return options.move(event, at);
    if (event.ctrlKey || event.metaKey) return undefined;
    const step = stepFor(event.key, options.orientation?.() ?? 'vertical', at.rtl);
    return step && moveIndex(at.from, step, at.items.length, options.loop?.() ?? false);
  }
}

const isPart = (item: object): item is Part => 'slot' in item;
