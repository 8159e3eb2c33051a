/** One panel out of several, and the tabs to choose it. */
import {
  type ButtonElement,
  buttonElement,
  noteElement,
  opensElsewhere,
} from '#weftkit/core/components/button/button-element.ts';
import { createAwaitedTab } from '#weftkit/core/components/tabs/awaited-tab.ts';
import { revealTab } from '#weftkit/core/components/tabs/reveal-tab.ts';
import type { Orientation } from '#weftkit/core/foundation/focus/collection.ts';
import { createRovingFocus } from '#weftkit/core/foundation/focus/roving-focus.ts';
import { watchFirstChange } from '#weftkit/core/foundation/forms/checkable.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveChange } from '#weftkit/core/foundation/kernel/derive-change.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { clickByKey } from '#weftkit/core/foundation/kernel/modality.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import { keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import type { LayoutBox } from '#weftkit/core/foundation/platform/layout.ts';
import {
  type ActivationDirection,
  directionBetween,
  writeBox,
} from '#weftkit/core/foundation/selection/indicator.ts';

export type TabsState = {
  /** The key of the selected tab. */
  value: string | null;
  orientation: Orientation;
  hiddenUntilFound: boolean;
  /** Which way the selection moved last. */
  direction: ActivationDirection;
  /** The keys of panels that still play their exits. */
  exiting: readonly string[];
  /** The key of the tab that Tab reaches. */
  stop: string | null;
  /** The keys of the panels in the page. */
  panels: readonly string[];
  /** What the tabs' elements are, where they aren't native buttons. */
  elements: { readonly [key: string]: ButtonElement };
};

type Options = {
  readonly value?: string | undefined;
  readonly defaultValue?: string | undefined;
  readonly activation?: string | undefined;
  readonly loop?: boolean | undefined;
};

type TabProps = { readonly disabled?: boolean | undefined };

/** The style properties that tell where the selected tab lies. */
export const indicatorVariables = {
  left: '--active-tab-left',
  right: '--active-tab-right',
  top: '--active-tab-top',
  bottom: '--active-tab-bottom',
  width: '--active-tab-width',
  height: '--active-tab-height',
};

export const writeIndicator = (element: HTMLElement, box: LayoutBox | undefined) =>
  writeBox(element, indicatorVariables, box);

/** Whether the browser's search finds what is in a hidden panel. */
export const findable = (
  state: Pick<TabsState, 'hiddenUntilFound'>,
  { hiddenUntilFound }: { readonly hiddenUntilFound?: boolean | undefined },
) => hiddenUntilFound ?? state.hiddenUntilFound;

export type TabsApi = ReturnType<typeof tabsApi>;

export function tabsApi(context: PrimitiveContext<Options, TabsState>) {
  const { id, store, options, element, props } = context;
  // Changes of the value that may have to be reported go through `change`. The awaited tab's quiet
  // corrections write to the store directly instead.
  const change = createChange(context);
  const listeners = new Set<() => void>();
  const isControlled = () => options().value !== undefined;
  const isOff = (tab: { readonly props: TabProps }) => !!tab.props.disabled;
  const tabElement = (key: string | null) => (key === null ? undefined : element('tab', key));
  /** The key press that clicks a link just now. */
  let movedBy: KeyboardEvent | undefined;

  const reveal = () => {
    const list = element('list');
    const tab = tabElement(store.get().value);
    if (list && tab) revealTab(list, tab);
  };

  // The callback below uses `awaited`, which is declared only after this call, so it must not run
  // with tabs before that declaration has been reached.
  const roving = createRovingFocus<TabsState, TabProps>(context, {
    key: 'stop',
    remember: false,
    orientation: () => store.get().orientation,
    loop: () => options().loop ?? true,
    disabled: isOff,
    preferred: ({ key }) => key === store.get().value,
    // With nothing selected, a tab qualifies if it isn't disabled. With a selection, only the
    // selected tab does, even if it is disabled.
    claims: ({ value }, tab) => (value === null ? !isOff(tab) : value === tab.key),
    onItemsChange() {
      const tabs = roving.items();
      // An empty list must not count as a check. It would use up the first check, and the first
      // real tabs would then be selected through `replace`, as if a tab had been removed, and not
      // quietly as the initial selection.
      if (tabs.length) {
        awaited.check({
          keys: tabs.map(({ key }) => key),
          enabled: tabs.filter((tab) => !isOff(tab)).map(({ key }) => key),
        });
      }
      for (const listener of listeners) listener();
    },
  });
  const awaited = createAwaitedTab({
    id,
    store,
    defaultValue: options().defaultValue,
    isControlled,
    replace: (value) => change('value', value, { reason: 'item-removed' }),
  });

  // Derives what follows from a new value. Going from 'a' to 'b' with panels ['a', 'b'] and
  // exiting ['b'] gives exiting ['a']: 'b' is wanted again, and 'a' now has to leave.
  deriveChange(
    context,
    'value',
    ['direction', 'exiting', 'stop'],
    ({ value, orientation, panels, exiting, stop }, previous) => {
      const others = exiting.filter((key) => key !== value);
      // A previous key without a panel in the page must stay out of `exiting`, since there would
      // be no panel to finish its exit. The last condition prevents duplicates.
      const leaves = previous !== null && panels.includes(previous) && !others.includes(previous);
      const from = tabElement(previous)?.getBoundingClientRect();
      const to = tabElement(value)?.getBoundingClientRect();
      return {
        direction: directionBetween(from, to, orientation),
        exiting: leaves ? [...others, previous] : others,
        stop: roving.stopFor(({ key }) => key === value) ?? stop,
      };
    },
  );
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('value')) reveal();
  });

  // Returns false for a disabled tab. A key whose tab isn't known has no props to check, so it
  // passes and can be selected ahead of its tab. `awaited.choose` has to be told directly, because
  // picking the tab that already stands in changes no value and so can't be noticed through the
  // store.
  const select = (
    value: string,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean => {
    if (props('tab', value)?.disabled) return false;
    awaited.choose(value);
    return change('value', value, { reason, event });
  };

  // A click that an arrow key made on a link is reported as list navigation, with the key press as
  // its event. Any other click is reported as a press on the tab.
  const pressDetails = (event: Event): GivenDetails =>
    movedBy ? { reason: 'list-navigation', event: movedBy } : { reason: 'item-press', event };

  return {
    getValue: () => store.get().value,
    select,
    setValue: select,
    focus: () => roving.focus(),
    internal: {
      /** Whether a tab counts as selected, and its panel with it. */
      shows(state: TabsState, key: string) {
        // Once the tabs have been checked, or a value is set or controlled, plain comparison
        // decides. Before that, a null value means the selection is still open, and the tab that
        // would get tabindex 0 counts as the selected one.
        if (awaited.hasChecked() || state.value !== null || isControlled()) {
          return state.value === key;
        }
        // The first render shows what the check will select, if its tab is known by now.
        const tab = props('tab', key);
        return tab !== undefined && roving.tabIndex(state, { key, props: tab }) === '0';
      },
      isChanged: watchFirstChange(store, 'value'),
      listElement: () => element('list'),
      tabElement,
      reveal,
      /** Hears of every check of the tabs, until the release. */
      onTabsChange: (listener: () => void) => join(listeners, listener),
      roving,
      registerPanel(key: string) {
        // The release also finishes the exit, because a panel that is taken out of the page in the
        // middle of its animation may never report the end, and its key would stay in `exiting`.
        const release = keyWhileBound(store, 'panels', key);
        return () => {
          release();
          finishExit(key);
        };
      },
      setElement: (key: string, tab: HTMLElement) => noteElement(store, key, tab),
      finishExit,

      press(event: MouseEvent, key: string, tab: HTMLElement) {
        // A disabled tab may be a link, whose click would still navigate if it weren't prevented.
        if (props('tab', key)?.disabled) {
          event.preventDefault();
          return;
        }
        if (opensElsewhere(event, tab)) return;
        // Some browsers don't focus a button when it is clicked. Scrolling is left to `reveal`,
        // which runs when the value changes and moves only the list.
        if (!tab.matches(':focus')) tab.focus({ preventScroll: true });
        select(key, pressDetails(event));
      },

      onKeyDown(event: KeyboardEvent) {
        const { altKey, ctrlKey, metaKey, shiftKey } = event;
        if (event.defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
        // Only key presses on a tab itself count. Those from an element inside a tab keep their
        // own meaning.
        const tab = roving.items().find(({ el }) => el === event.target);
        if (!tab) return;

        if (event.key === 'Enter' || event.key === ' ') {
          const kind = buttonElement(tab.el);
          // These make a click of the key by themselves.
          if (kind === 'button' || (kind === 'link' && event.key === 'Enter')) return;
          // Keeps Space from scrolling the page. What gets here is Space on a link, or either key
          // on an element that is neither a button nor a link.
          event.preventDefault();
          if (kind === 'link') clickByKey(event, tab.el);
          else select(tab.key, { reason: 'item-press', event });
          return;
        }

        const move = roving.keydown(event, tab.el);
        const next = move && roving.items().find(({ key }) => key === move.key);
        // With manual activation, arrow keys only move the focus, and the tab is chosen later with
        // Enter, Space or a click.
        if (!next || options().activation === 'manual' || isOff(next)) return;
        if (buttonElement(next.el) !== 'link') {
          select(next.key, { reason: 'list-navigation', event });
          return;
        }
        // The click is dispatched while `movedBy` is set, so `pressDetails` can tell it from a
        // real one. Clearing it in `finally` matters: if a handler threw and left it set, later
        // clicks would be reported as list navigation.
        movedBy = event;
        try {
          clickByKey(event, next.el);
        } finally {
          movedBy = undefined;
        }
      },
    },
  };

  // Called both at the end of the animation and when the panel is released, so the key may already
  // be gone. In that case the store isn't written.
  function finishExit(key: string) {
    const { exiting } = store.get();
    if (exiting.includes(key)) store.set({ exiting: exiting.filter((other) => other !== key) });
  }
}
