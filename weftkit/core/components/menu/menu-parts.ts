/** The parts that every menu may have. */

import { activateItem, isLink, linkClick } from '#weftkit/core/components/menu/item-activation.ts';
import { menuContent } from '#weftkit/core/components/menu/menu-content.ts';
import { menuTrigger } from '#weftkit/core/components/menu/menu-trigger.ts';
import type { MenuApi, MenuEntry, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import { flag, idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { ariaKeyshortcuts } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import { popupViewport } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { popupSkips } from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import { labelOf } from '#weftkit/core/foundation/text/typeahead.ts';

/** What no item reads. There may be hundreds, and none is to be looked at for it. */
export const itemsSkip = {
  ...popupSkips,
  openChild: [],
  groupLabels: [],
  triggers: [],
  triggerElements: [],
  shortcutItems: [],
} as const;

/** The id of what names a group, if the group has a label. */
export const groupLabelledBy = ({ groupLabels }: MenuState, id: string, group: string) =>
  groupLabels.includes(group) ? groupLabelId(id, group) : undefined;

/**
 * Used both for the label's own id and for the group's reference to it, so the two can't differ.
 */
const groupLabelId = (id: string, group: string) => `${id}-label-${idPart(group)}`;

/** Tells the menu of an item while its element is there. */
export const bindEntry = (
  el: HTMLElement,
  part: PartView<MenuApi, { readonly label?: string | undefined }>,
  entry: Pick<MenuEntry, 'key' | 'activate'> & { readonly kind: 'item' | 'checkbox' | 'radio' },
) =>
  part.api.internal.register({
    ...entry,
    el,
    // Read when asked for, so typeahead finds the present text. A `label` prop goes before what
    // the element says.
    label: () => part.props.label ?? labelOf(el),
    // Reads the attribute rather than the prop. An item whose action is pending has
    // `aria-disabled` too, so keys and presses pass it over until that has settled.
    disabled: () => el.ariaDisabled === 'true',
  });

export const menuSlots = (slot: SlotMaker<MenuState, MenuApi>) => ({
  trigger: menuTrigger(slot),
  content: menuContent(slot),
  viewport: popupViewport(slot),

  item: slot({
    role: 'menuitem',
    focus: 'roving',
    props: {
      id: 'id',
      value: 'string',
      label: 'string',
      shortcut: 'string',
      disabled: 'boolean',
      destructive: 'boolean',
      closeOnSelect: 'boolean',
      onSelect: typed<(event: Event) => unknown>('action'),
    },
    selects: {
      ...itemsSkip,
      values: [],
      // Picks the item's own key, the only one its state compares with, so that a highlight moving
      // between two others needn't concern it.
      highlighted: ({ key }) => [key],
      pending: ({ key }) => [key],
    },
    // The menu holds one error at a time, and only the item whose key it carries shows the reason.
    state: ({ highlighted, pending, error }, { key, props }) => ({
      highlighted: highlighted === key,
      disabled: !!props.disabled,
      pending: pending.includes(key),
      error: error?.key === key ? error.reason : undefined,
    }),
    // A pending item is disabled for assistive technology but lacks `data-disabled`, so styles can
    // tell waiting from being switched off.
    attrs({ pending, apple }, { id, key, props }) {
      const isPending = pending.includes(key);
      return {
        id: `${id}-item-${idPart(key)}`,
        tabindex: '-1',
        'aria-disabled': props.disabled || isPending ? 'true' : undefined,
        'aria-busy': isPending ? 'true' : undefined,
        'aria-keyshortcuts': props.shortcut && ariaKeyshortcuts(props.shortcut, apple),
        'data-disabled': flag(props.disabled),
        'data-pending': flag(isPending),
        'data-destructive': flag(props.destructive),
      };
    },
    on: { pointermove: (event, { el, api }) => api.internal.hoverItem(el, event) },
    press: ({ api, key, props }, event) => activateItem(api, key, props, event),
    // Registers the item for as long as it is bound, which is what lets keys, typeahead and
    // pointer find it by its element. The releases are joined, so a link's click listener goes
    // together with the registration.
    bind(element, part) {
      const { api, key } = part;
      // Takes the props from `part` at the time of the call, for a choice that comes through the
      // entry and not through the item's own press.
      const activate = (event: Event) => activateItem(api, key, part.props, event);
      const releases = [bindEntry(element, part, { key, kind: 'item', activate })];
      if (isLink(element)) {
        // Passes a function for the props, so the listener needn't be added again when they
        // change.
        const hear = (click: MouseEvent) => linkClick(api, key, () => part.props, element, click);
        releases.push(on(element, 'click', hear));
      }
      return joinReleases(releases);
    },
  }),

  group: slot({
    role: 'group',
    props: { id: 'id' },
    // Stays undefined until a label for this group is bound, so the attribute doesn't point to an
    // id that isn't there. The group's key has to equal the label's `group` prop.
    attrs: (state, { id, key }) => ({ 'aria-labelledby': groupLabelledBy(state, id, key) }),
  }),
  'group-label': slot({
    props: { id: 'id', group: 'string' },
    attrs: (_state, { id, props }) => ({ id: groupLabelId(id, props.group ?? '') }),
    // Lists the group in `groupLabels` while the label is there, which is where `groupLabelledBy`
    // looks. A label without a `group` counts under the empty string.
    bind: (_element, { store, props }) => keyWhileBound(store, 'groupLabels', props.group ?? ''),
  }),
  separator: slot({
    role: 'separator',
    attrs: () => ({ 'aria-orientation': 'horizontal' }),
  }),
  shortcut: slot({
    state: ({ apple }) => ({ apple }),
    // Hidden from assistive technology, since the item itself can carry the keys in
    // `aria-keyshortcuts`. Key names are kept from page translation.
    attrs: () => ({ 'aria-hidden': 'true', translate: 'no' }),
  }),
});
