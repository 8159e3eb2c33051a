/*
 * Describes the slots the menu is built from, with roles, attributes and bindings that draw on one
 * store. Bindings also write back to it: the field puts its editor there, and the list and the
 * empty part raise a flag for as long as they are bound. Such flags shape other parts, as `listed`
 * does when it moves the listbox role and its name from the content to the inner list.
 */
import type { TriggerMenuApi } from '#weftkit/core/components/trigger-menu/trigger-menu-api.ts';
import type { TriggerMenuState } from '#weftkit/core/components/trigger-menu/trigger-menu-state.ts';
import type { TriggerItem } from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { pressKeepsFocus } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import { itemIconPart, optionIcon } from '#weftkit/core/foundation/lists/parts/item-icons.ts';
import {
  emptyPart,
  groupLabelPart,
  optionGroupPart,
  optionSeparatorPart,
  statusPart,
} from '#weftkit/core/foundation/lists/parts/list-parts.ts';
import { optionPart } from '#weftkit/core/foundation/lists/search/autocomplete-parts.ts';
import { flagWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { position } from '#weftkit/core/foundation/platform/position.ts';
import { popupContentAttrs } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import {
  bindPopupContent,
  extendSlot,
  popupContent,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';
import { textFieldAdapter } from '#weftkit/core/foundation/text/text-field-adapter.ts';

/**
 * Used by the content and by the list, so whichever of them is the listbox carries the name and
 * the busy state.
 */
const listAttrs = ({ fieldName, status }: TriggerMenuState): Attributes => ({
  'aria-labelledby': fieldName && 'labelledBy' in fieldName ? fieldName.labelledBy : undefined,
  'aria-label': fieldName && 'label' in fieldName ? fieldName.label : undefined,
  'aria-busy': status === 'loading' ? 'true' : undefined,
});

export const triggerMenuSlots = (slot: SlotMaker<TriggerMenuState, TriggerMenuApi>) => ({
  /** A field of the menu's own, where no other editor is served. */
  input: slot({
    focus: 'native',
    attrs: ({ trigger }) => ({ 'data-trigger': trigger ?? undefined }),
    bind(field: TextField, { store }) {
      // The same test decides in `followEditor` whether `aria-expanded` is written, so the role
      // and the attribute go together.
      if (field instanceof HTMLInputElement) field.role = 'combobox';
      const editor = textFieldAdapter(field);
      store.set({ editor });
      return () => {
        // Another field may have put its editor there in the meantime; only its own is taken back.
        if (store.get().editor === editor) store.set({ editor: undefined });
      };
    },
  }),

  content: extendSlot(popupContent(slot), {
    // Without a list part the content is itself the listbox. `aria-controls` on the editor goes by
    // the same flag.
    role: ({ listed }) => (listed ? 'presentation' : 'listbox'),
    roles: ['presentation', 'listbox'],
    attrs: (state, { id }) => ({
      ...popupContentAttrs(state, id),
      ...(state.listed ? {} : listAttrs(state)),
      'data-trigger': state.trigger ?? undefined,
    }),
    on: pressKeepsFocus,
    bind(element, part) {
      let bound = true;
      // Waits for a microtask, so whatever is bound in the same synchronous pass comes before
      // `settled`. The `bound` check skips a content that was released by then.
      queueMicrotask(() => bound && part.store.set({ settled: true }));
      return joinReleases([
        bindPopupContent(element, part.api.internal, part.key, part),
        () => {
          bound = false;
        },
      ]);
    },
  }),

  list: slot({
    role: 'listbox',
    state: (_state, { api }) => ({ items: api.internal.visibleItems() }),
    // The id has to stay the one that `followEditor` writes into `aria-controls` while `listed` is
    // set.
    attrs: (state, { id }) => ({ id: `${id}-list`, ...listAttrs(state) }),
    bind: (_element, { store }) => flagWhileBound(store, 'listed'),
  }),

  item: extendSlot(optionPart(slot), {
    props: { onSelect: typed<NonNullable<TriggerItem['onSelect']>>('callback') },
  }),
  'item-icon': itemIconPart(slot, optionIcon),
  group: optionGroupPart(slot),
  'group-label': groupLabelPart(slot),
  separator: optionSeparatorPart(slot),

  empty: emptySlot(slot),
  status: extendSlot(statusPart(slot), { props: { text: 'boolean' } }),

  /** What is still to be written, at the caret. */
  hint: slot({
    props: { text: 'boolean' },
    state: ({ hint }) => ({ hint }),
    present: ({ hint }) => hint !== '',
    attrs: () => ({ 'aria-hidden': 'true' }),
    bind(element, { api, props, store }) {
      const { style } = element;
      // Offsets have no effect on a static element. A position that a stylesheet gives is kept.
      if (getComputedStyle(element).position === 'static') style.position = 'fixed';
      // The hint lies over the text at the caret, so presses must go through to what is below.
      style.pointerEvents = 'none';
      const write = () => {
        // Without the `text` prop the content is left to whoever renders the part.
        if (props.text) element.textContent = store.get().hint;
      };
      // Filled before `position` is called, so the first placement can go by the real width.
      write();
      return joinReleases([
        store.subscribe(write),
        position(
          () => api.internal.caretAnchor,
          element,
          () => ({
            side: isRTL(element) ? 'left' : 'right',
            align: 'center',
            sideOffset: 2,
            collisionPadding: 0,
          }),
        ),
      ]);
    },
  }),
});

/** While such a part is there, a list without items shows as well. */
function emptySlot(slot: SlotMaker<TriggerMenuState, TriggerMenuApi>) {
  const shared = emptyPart(slot);
  // Calls the shared binding itself beside raising the flag, and releases both together.
  return extendSlot(shared, {
    bind: (element, part) =>
      joinReleases([
        flagWhileBound(part.store, 'hasEmpty'),
        shared.bind?.(element, part) as (() => void) | undefined,
      ]),
  });
}
