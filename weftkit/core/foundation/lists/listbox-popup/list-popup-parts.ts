/** The content of a select or a combobox, and the list that may stand inside it. */
import { controlSlotState } from '#weftkit/core/foundation/forms/control-state.ts';
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type {
  Attributes,
  Part,
  PartView,
  Selects,
  SlotMaker,
} from '#weftkit/core/foundation/kernel/slot.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { listStepKeys } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import type { ListPopupState } from '#weftkit/core/foundation/lists/listbox-popup/list-popup.ts';
import { pressKeepsFocus } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import type { createLoadMore } from '#weftkit/core/foundation/lists/search/load-more.ts';
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import { flagWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import {
  contentAnchor,
  placementOptions,
} from '#weftkit/core/foundation/popups/display/popup-placement.ts';
import { sheetSnapPoints } from '#weftkit/core/foundation/popups/display/presentation.ts';
import { popupContentAttrs } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import type { PopupApi } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { placementProps } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { popupSkips } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

type ListPopupOwner = {
  readonly internal: Pick<PopupApi['internal'], 'presentation' | 'popup' | 'contentProps'> & {
    readonly listbox: ListboxEngine;
    readonly loadMore: ReturnType<typeof createLoadMore>;
    arrowElement(): HTMLElement | undefined;
    /** What takes the focus when the popup opens. */
    initialFocus(): HTMLElement | undefined;
    /** What the popup hangs from. */
    anchorElement(): HTMLElement | undefined;
  };
};

export const listContentProps = {
  ...placementProps,
  container: typed<Element | null>('value'),
  keepMounted: 'boolean',
} as const;

const noItems: ListData = [];

/**
 * Which state an option hears of: only the highlight and its own text in the listing, so that a list of
 * hundreds can filter while somebody types.
 */
export const optionSelects = {
  highlighted: ({ key }: { readonly key: string }) => [key],
  listing: ({ key }: { readonly key: string }) => [key],
  ...popupSkips,
  value: [],
  initial: [],
  multiple: [],
  labels: [],
  items: [],
  mounts: [],
  groupLabels: [],
  disabled: [],
  formDisabled: [],
  readOnly: [],
  required: [],
  name: [],
  form: [],
  query: [],
  status: [],
  prepared: [],
  listed: [],
  focusInList: [],
  settled: [],
  pageLocale: [],
} satisfies Selects<ListPopupState, PartView>;

/** As its option does, for what marks the option as chosen. */
export const indicatorSelects = {
  ...optionSelects,
  highlighted: [],
  listing: ({ props }: { readonly props: { readonly item: string } }) => [props.item],
};

/** What a list tells whoever renders it. */
export const listPopupContentState = (
  { open, presentation, multiple, status }: ListPopupState,
  { api }: { readonly api: ListPopupOwner },
) => ({
  open,
  presentation,
  multiple,
  status,
  items: api.internal.listbox.visibleData()?.data ?? noItems,
});

export const inputState = (state: ListPopupState) => ({
  open: state.open,
  ...controlSlotState(state),
});

/** The id of the element that is the list. */
export const listId = ({ listed }: Pick<ListPopupState, 'listed'>, id: string) =>
  `${id}-${listed ? 'list' : 'content'}`;

/** Takes away the name that a content had before a list inside it took that over. */
const unnamed: Attributes = { 'aria-labelledby': undefined, 'aria-label': undefined };

/** What an element carries because it is the list. `name` are its naming attributes. */
export const listAttrs = ({ multiple, status }: ListPopupState, name: Attributes): Attributes => ({
  ...name,
  'aria-multiselectable': multiple ? 'true' : undefined,
  'aria-busy': status === 'loading' ? 'true' : undefined,
});

/** Which state a content reads: not the highlight, which moves all the time. */
export const contentSelects = { highlighted: [], listing: [], labels: [] } as const;

export const isContentPresent = (
  { mounted, prepared }: ListPopupState,
  { props }: { readonly props: { readonly keepMounted?: boolean | undefined } },
) => mounted || prepared || !!props.keepMounted;

export const contentAttrs = (state: ListPopupState, id: string, name: Attributes): Attributes => ({
  ...popupContentAttrs(state, id),
  ...(state.listed ? unnamed : listAttrs(state, name)),
  'data-presentation': state.presentation,
});

type Named<State> = (state: State, part: PartView) => Attributes;

/** The popup of a list. `nameOf` gives the attributes that name the list. */
export const listContentPart = <
  State extends ListPopupState,
  Api extends ListPopupOwner & {
    readonly internal: { onListKeyDown(event: KeyboardEvent): void };
  },
>(
  slot: SlotMaker<State, Api>,
  nameOf: Named<State>,
) =>
  slot({
    role: ({ listed }) => (listed ? 'presentation' : 'listbox'),
    roles: ['presentation', 'listbox'],
    keys: [...listStepKeys, 'Home', 'End', 'Enter', ' ', 'typeahead'],
    props: listContentProps,
    selects: contentSelects,
    state: listPopupContentState,
    present: isContentPresent,
    attrs: (state, part) => contentAttrs(state, part.id, nameOf(state, part)),
    on: {
      ...pressKeepsFocus,
      keydown: (event, { api }) => api.internal.onListKeyDown(event),
    },
    bind: (element, part) => bindListContent(element, part, { snapPoints: sheetSnapPoints }),
  });

/** The list inside a content that holds more than options. */
export const listPart = <State extends ListPopupState, Api extends ListPopupOwner>(
  slot: SlotMaker<State, Api>,
  nameOf: Named<State>,
) =>
  slot({
    role: 'listbox',
    keys: {
      none: "The field's input handles them, or the content around the list once focus is in it.",
    },
    selects: contentSelects,
    state: listPopupContentState,
    attrs: (state, part) => ({
      id: `${part.id}-list`,
      ...listAttrs(state, nameOf(state, part)),
    }),
    bind: (_element, { store }) => flagWhileBound(store, 'listed'),
  });

/** Joins a content to its popup. `aligned` gives an anchor that lays the chosen option over the control. */
export function bindListContent(
  element: HTMLElement,
  part: Part<ListPopupState, ListPopupOwner>,
  {
    aligned = () => undefined,
    snapPoints,
  }: {
    readonly aligned?: () => Anchor | undefined;
    readonly snapPoints?: readonly number[] | undefined;
  } = {},
) {
  const { store, key } = part;
  const { internal } = part.api;
  const props = () => internal.contentProps(key);
  let bound = true;
  afterBind(() => {
    if (bound) store.set({ settled: true });
  });
  const releases = [
    () => {
      bound = false;
    },
    internal.loadMore.bind(element),
    (internal.presentation ?? internal.popup).bind(element, {
      snapPoints,
      anchor: () => {
        const { anchor } = props();
        return anchor === undefined
          ? (aligned() ?? internal.anchorElement())
          : contentAnchor(element, anchor, internal.anchorElement);
      },
      position: () =>
        aligned()
          ? placementOptions(
              { ...props(), side: 'bottom', align: 'start', sideOffset: 0 },
              {},
              internal.arrowElement,
            )
          : placementOptions(props(), { align: 'start' }, internal.arrowElement),
      rendered: (listener) => onProps(part, listener),
      initialFocus: internal.initialFocus,
    }),
    () => store.set({ settled: false }),
  ];
  return joinReleases(releases);
}
