/*
 * Describes tabs as a primitive, whose slots turn one shared state into attributes, and makes
 * React components of it. A tab and its panel find each other by their common `value`, which is
 * their key in the state and goes into both their ids. Whether a key counts as selected is decided
 * by `api.internal.shows`, which tab and panel both ask, so they can't disagree. Key presses,
 * clicks and bound elements are passed to `api.internal`, and the changed state comes back through
 * the slots.
 */
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { buttonElementAttrs } from '#weftkit/core/components/button/button-element.ts';
import { tabId } from '#weftkit/core/components/tabs/awaited-tab.ts';
import { bindTabPanel } from '#weftkit/core/components/tabs/tab-panel.ts';
import {
  findable,
  type TabsState,
  tabsApi,
  writeIndicator,
} from '#weftkit/core/components/tabs/tabs.ts';
import { orientationOf } from '#weftkit/core/foundation/focus/collection.ts';
import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { itemIconPart, tabIcon } from '#weftkit/core/foundation/lists/parts/item-icons.ts';
import { hiddenAttrs } from '#weftkit/core/foundation/motion/panel.ts';
import { bindIndicator } from '#weftkit/core/foundation/selection/indicator.ts';

/**
 * The panel takes this as its `id` and the tab points to it with `aria-controls`, so both must
 * build it here.
 */
const panelId = (id: string, key: string) => `${id}-panel-${idPart(key)}`;

const ARROWS = { horizontal: ['ArrowLeft', 'ArrowRight'], vertical: ['ArrowUp', 'ArrowDown'] };

/** What every part tells its styles. */
const dataAttrs = ({ orientation, direction }: TabsState) => ({
  'data-orientation': orientation,
  'data-activation-direction': direction,
});

/** The values of a state key that concern one tab or panel. */
const ownOrNone = ({ key }: { readonly key: string }) => [key, null];
/**
 * Leaves out the `null` that `ownOrNone` adds. `value` and `stop` can be `null` in the state,
 * which may concern any tab, while `elements`, `exiting` and `panels` are looked up by key.
 */
const own = ({ key }: { readonly key: string }) => [key];

export const tabs = definePrimitive({
  name: 'tabs',
  options: {
    value: 'string',
    defaultValue: 'string',
    onValueChange: 'callback',
    orientation: 'string',
    activation: 'string',
    loop: 'boolean',
    hiddenUntilFound: 'boolean',
    controller: 'value',
  },
  // Without a default, `value` starts as `null`. The slots therefore ask `shows` instead of
  // comparing the value with their own key.
  state: ({ defaultValue = null }): TabsState => ({
    value: defaultValue,
    orientation: 'horizontal',
    hiddenUntilFound: false,
    direction: 'none',
    exiting: [],
    stop: null,
    panels: [],
    elements: {},
  }),
  // An undefined `value` is left out, not written: spread as undefined, it would wipe the
  // selection of tabs that keep their own value.
  sync: ({ value, orientation, hiddenUntilFound = false }): Partial<TabsState> => ({
    orientation: orientationOf(orientation, 'horizontal'),
    hiddenUntilFound,
    ...(value !== undefined && { value }),
  }),
  live: ['panels'],
  api: tabsApi,
  agent: { actions: ['setValue'], closed: true, reveals: true },
  slots: (slot) => ({
    root: slot({
      state: ({ value, orientation, direction }) => ({ value, orientation, direction }),
      attrs: dataAttrs,
    }),

    list: slot({
      role: 'tablist',
      // Only the arrows along the list's own axis are named. A vertical list gets ArrowUp and
      // ArrowDown, and ArrowLeft and ArrowRight stay free for other uses.
      keys: ({ orientation }) => [...ARROWS[orientation], 'Home', 'End', 'Enter', ' '],
      state: ({ orientation }) => ({ orientation }),
      // A tablist counts as horizontal unless it says otherwise, so `aria-orientation` is written
      // for vertical ones only.
      attrs: (state) => ({
        ...dataAttrs(state),
        'aria-orientation': state.orientation === 'vertical' ? 'vertical' : undefined,
      }),
      on: { keydown: (event, { api }) => api.internal.onKeyDown(event) },
      bind(element, { api }) {
        // Also for the first time: the list has no size before.
        const sizes = new ResizeObserver(api.internal.reveal);
        sizes.observe(element);
        return () => sizes.disconnect();
      },
    }),

    tab: slot({
      role: 'tab',
      focus: 'roving',
      props: { value: 'key', disabled: 'boolean' },
      selects: { value: ownOrNone, stop: ownOrNone, elements: own, exiting: [], panels: own },
      state: (state, { key, props, api }) => ({
        selected: api.internal.shows(state, key),
        disabled: !!props.disabled,
      }),
      attrs(state, { id, key, props, api }) {
        const { shows, roving } = api.internal;
        const { disabled } = props;
        const selected = shows(state, key);
        // A tab whose key has no entry in `elements` is described as a button, which is also the
        // tag that `createParts` is given for it below. A tab rendered as a link needs other
        // attributes, hence the lookup.
        return {
          ...dataAttrs(state),
          ...buttonElementAttrs(state.elements[key] ?? 'button', {
            type: 'button',
            disabled,
            focusable: true,
            tabindex: roving.tabIndex(state, { key, props }),
          }),
          id: tabId(id, key),
          'aria-selected': String(selected),
          'data-selected': selected ? '' : undefined,
          'data-disabled': disabled ? '' : undefined,
        };
      },
      // Left out while the panel's key isn't in `panels`, since a reference to an id that no
      // element bears would lead nowhere.
      live: ({ panels }, { id, key }) => ({
        'aria-controls': panels.includes(key) ? panelId(id, key) : undefined,
      }),
      press: ({ el, key, api }, event) => api.internal.press(event, key, el),
      bind(element, part) {
        const { setElement, roving } = part.api.internal;
        setElement(part.key, element);
        return roving.bind(element, part);
      },
    }),

    'tab-icon': itemIconPart(slot, tabIcon),

    indicator: slot({
      role: 'presentation',
      state: ({ orientation, direction }) => ({ orientation, direction }),
      attrs: dataAttrs,
      bind(element, { api, store }) {
        const { listElement, tabElement, onTabsChange } = api.internal;
        return bindIndicator({
          // Without a known list element the indicator's own parent stands in, and `undefined`
          // says that there is neither.
          list: () => listElement() ?? element.parentElement ?? undefined,
          // Reads the store on each call, so a remeasure finds the tab selected now and not the
          // one at the time of binding.
          active: () => tabElement(store.get().value),
          itemSelector: '[role="tab"]',
          // Two sources call for a new measurement, the tabs themselves and the selected value.
          // Their releases are joined, so that letting go of the indicator ends both.
          subscribe: (remeasure) =>
            joinReleases([
              onTabsChange(remeasure),
              store.subscribe((_liveOnly, _delivered, changed) => {
                // The store also reports changes that don't move the selection, such as a panel
                // that has finished its exit. Measuring for those would be wasted.
                if (!changed.includes('value')) return;
                // Styles are to know the direction before the indicator moves.
                element.dataset.activationDirection = store.get().direction;
                remeasure();
              }),
            ]),
          write: (box) => writeIndicator(element, box),
        });
      },
    }),

    panel: slot({
      role: 'tabpanel',
      props: { value: 'key', keepMounted: 'boolean', hiddenUntilFound: 'boolean' },
      selects: { value: ownOrNone, exiting: own, stop: [], panels: [], elements: [] },
      state: (state, { key, api }) => ({ selected: api.internal.shows(state, key) }),
      // An exiting panel must still be rendered, or its transition would have no element to run
      // on. Going from Attic to Hall, Attic is no longer shown by `shows` but stays until its key
      // leaves `exiting`.
      present: (state, { key, props, api }) =>
        !!props.keepMounted ||
        findable(state, props) ||
        api.internal.shows(state, key) ||
        state.exiting.includes(key),
      attrs(state, { id, key, props, api }) {
        // The two differ during an exit: the panel being left has lost `data-selected` but isn't
        // hidden yet, so it can be seen fading out.
        const selected = api.internal.shows(state, key);
        const shown = selected || state.exiting.includes(key);
        return {
          ...dataAttrs(state),
          ...hiddenAttrs(shown, findable(state, props)),
          id: panelId(id, key),
          'aria-labelledby': tabId(id, key),
          'data-selected': selected ? '' : undefined,
        };
      },
      bind: bindTabPanel,
    }),
  }),
});

const Parts = createParts(tabs, {
  root: 'div',
  list: 'div',
  tab: 'button',
  'tab-icon': 'span',
  indicator: 'span',
  panel: 'div',
});

type Slots = typeof tabs.slots;
export type TabsProps = RootProps<typeof tabs.options, Slots, 'div'>;
export type TabsListProps = PartProps<Slots, 'list', 'div'>;
export type TabsTabProps = PartProps<Slots, 'tab', 'button'>;
export type TabsPanelProps = PartProps<Slots, 'panel', 'div'>;

export const {
  Root: Tabs,
  List: TabsList,
  Tab: TabsTab,
  TabIcon: TabsTabIcon,
  Indicator: TabsIndicator,
  Panel: TabsPanel,
} = Parts;
