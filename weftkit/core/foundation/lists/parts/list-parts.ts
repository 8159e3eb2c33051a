/** The parts that lists share: each component spreads a slot and replaces what it does differently. */

import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { Attributes, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { ValueSelection } from '#weftkit/core/foundation/lists/choice/value-selection.ts';
import type {
  ItemProps,
  ListboxEngine,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { stashContent } from '#weftkit/core/foundation/lists/parts/stash-content.ts';
import { animateIn } from '#weftkit/core/foundation/motion/transitions.ts';
import { keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';

/** What a component's `internal` operations must have for a part. */
type Owner<Internal> = { readonly internal: Internal };

type GroupState = { groupLabels: readonly string[] };
type ResultsState = { status: string };

/**
 * The label part sets this id and the group part points to it, so both have to build it here in
 * the same way.
 */
const groupLabelId = (id: string, group: string) => `${id}-group-${idPart(group)}`;

/** The id of what names a group, if the group has a label. */
const groupLabelledBy = ({ groupLabels }: GroupState, id: string, group: string) =>
  groupLabels.includes(group) ? groupLabelId(id, group) : undefined;

/**
 * The part's key is the group's id. A group stays in the page when nothing in it matches, and is
 * only hidden, so that it can come back with the next query.
 */
export const optionGroupPart = <
  State extends GroupState,
  Api extends Owner<{ readonly listbox: Pick<ListboxEngine, 'groupMatches'> }>,
>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    role: 'group',
    props: { id: 'id' },
    // A group without a bound label gets no `aria-labelledby`, which would otherwise name an
    // element that doesn't exist.
    attrs: (state, { id, key, api }) => ({
      'aria-labelledby': groupLabelledBy(state, id, key),
      hidden: api.internal.listbox.groupMatches(key) ? undefined : '',
    }),
  });

export const groupLabelPart = <State extends GroupState, Api>(slot: SlotMaker<State, Api>) =>
  slot({
    props: { id: 'id', group: { kind: 'string', from: 'group.id', required: true } },
    attrs: (_state, { id, props }) => ({ id: groupLabelId(id, props.group) }),
    // The group's id stands in `groupLabels` while this label is bound, which is how
    // `groupLabelledBy` learns that there is one.
    bind: (_element, { store, props }) => keyWhileBound(store, 'groupLabels', props.group),
  });

/** Between items that a search leaves here and there, a line would divide nothing. */
export const optionSeparatorPart = <
  State extends { items: object | undefined },
  Api extends Owner<{ filterQuery(): string }>,
>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    role: 'none',
    // A query of nothing but spaces trims to an empty string, so the line stays. It also stays
    // whatever the query is when `items` is set.
    attrs: ({ items }, { api }) => ({
      'aria-hidden': 'true',
      hidden: !items && api.internal.filterQuery().trim() ? '' : undefined,
    }),
  });

/**
 * With `aria-atomic` a screen reader says the whole message again, even when only a number in it
 * has changed.
 */
const SPOKEN: Attributes = { 'aria-live': 'polite', 'aria-atomic': 'true' };

const loadingAttrs = ({ status }: ResultsState): Attributes => ({
  'data-loading': status === 'loading' ? '' : undefined,
});

/** What a list says when nothing is left of it. */
export const emptyPart = <
  State extends ResultsState & { query: string },
  Api extends Owner<{ isEmpty(state: State): boolean }>,
>(
  slot: SlotMaker<State, Api>,
) => {
  /** Options that still load, or couldn't, are not none. */
  const isEmpty = (state: State, { internal }: Api) =>
    state.status !== 'loading' && state.status !== 'error' && internal.isEmpty(state);
  return slot({
    role: 'status',
    props: { stash: 'boolean' },
    state: (state, { api }) => ({
      loading: state.status === 'loading',
      empty: isEmpty(state, api),
      query: state.query,
    }),
    // While the status is "loading", a list without options gets `data-loading` but not
    // `data-empty`. On "error" it gets neither.
    attrs: (state, { api }) => ({
      ...SPOKEN,
      'data-empty': isEmpty(state, api) ? '' : undefined,
      ...loadingAttrs(state),
    }),
    // The check asks the store each time, since it runs again long after binding, when a state
    // kept from then would be stale.
    bind: (element, { props, api, store }) =>
      props.stash && stashContent(element, () => isEmpty(store.get(), api), store.subscribe),
  });
};

/** How the list stands: how many results there are, say. */
export const statusPart = <State extends ResultsState, Api extends Owner<{ itemCount(): number }>>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    role: 'status',
    // The count is asked from the component and isn't part of the stored state.
    state: ({ status }, { api }) => ({
      status,
      loading: status === 'loading',
      count: api.internal.itemCount(),
    }),
    attrs: (state) => ({ ...SPOKEN, ...loadingAttrs(state) }),
  });

/** Shows that its item is chosen. */
export const itemIndicatorPart = <
  State extends object,
  Api extends Owner<{
    readonly selection: Pick<ValueSelection, 'isSelected'>;
    itemProps(key: string): ItemProps | undefined;
  }>,
>(
  slot: SlotMaker<State, Api>,
) => {
  // The value comes from the item's current props, as the indicator itself knows only the key. It
  // is undefined when there are no props for that key.
  const isSelected = (item: string, { internal }: Api) =>
    internal.selection.isSelected(item, internal.itemProps(item)?.value);
  return slot({
    props: {
      item: { kind: 'string', from: 'item.value', required: true },
      keepMounted: 'boolean',
      id: 'id',
    },
    state: (_state, { props, api }) => ({ selected: isSelected(props.item, api) }),
    // With `keepMounted` the element stays for items that aren't chosen, and only `data-selected`
    // tells the two apart.
    present: (_state, { props, api }) => !!props.keepMounted || isSelected(props.item, api),
    attrs: (_state, { props, api }) => ({
      'aria-hidden': 'true',
      'data-selected': isSelected(props.item, api) ? '' : undefined,
    }),
    // An indicator that is kept for an item not yet chosen binds without the animation.
    bind: (element, { props, api }) => isSelected(props.item, api) && animateIn(element),
  });
};
