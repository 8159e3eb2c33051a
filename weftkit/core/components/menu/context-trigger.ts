/*
 * Turns an area of the page into a trigger that opens a menu at a point or at an element. Two ways
 * lead to the same `contextOpen`: the browser's `contextmenu` event, sorted into touch, pointer
 * and keyboard, and a finger held on the area, which `bindHold` reports. Both pass the area's key
 * and payload, and the key later tells which area shows as open.
 */
import type { MenuApi, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import { bindHold } from '#weftkit/core/foundation/direct-manipulation/hold.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { adoptPlatform } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { bindTrigger } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';

const slot: SlotMaker<MenuState, MenuApi> = (given) => given;

/** Presses of a finger that an area waits with: of areas in one another, only the innermost opens. */
const waiting = new WeakSet<Event>();

/**
 * Several areas can share one menu, so being open is not enough: the key must be that of the area
 * that opened it.
 */
const isOpen = ({ open, trigger }: MenuState, key: string) => open && trigger === key;

/** An area that opens the menu where somebody presses the other button, or holds a finger. */
export const menuContextTrigger = {
  slots: {
    'context-trigger': slot({
      props: { id: 'id', disabled: 'boolean', payload: 'value' },
      selects: {
        highlighted: [],
        values: [],
        pending: [],
        error: [],
        openChild: [],
        apple: [],
        triggers: [],
        trigger: ({ key }) => [key],
      },
      state: (state, { key, props }) => ({ open: isOpen(state, key), disabled: !!props.disabled }),
      attrs: (state, { key, props }) => ({
        ...openAttrs(isOpen(state, key)),
        'data-disabled': props.disabled ? '' : undefined,
      }),
      on: {
        contextmenu(event, { key, props, api }) {
          if (props.disabled) return;
          // Keeps the browser's own menu away. A disabled area has returned before this, so there
          // the browser's menu still appears.
          event.preventDefault();
          const { pointerType } = event;
          const byPointer =
            event.button === 2 || event.ctrlKey || pointerType === 'touch' || pointerType === 'pen';
          const request = { event, key, payload: props.payload };
          const { contextOpen } = api.internal;
          if (byPointer) {
            const by = pointerType === 'touch' ? 'touch' : 'pointer';
            contextOpen({ x: event.clientX, y: event.clientY }, { ...request, by });
          } else {
            // An event from the keyboard has no useful pointer position, so the menu is placed by
            // the element that had the focus.
            contextOpen(event.target as Element, { ...request, by: 'keyboard' });
          }
        },
      },
      asleep(element, part) {
        const { key, store } = part;
        adoptPlatform(store);
        const releases = [
          bindTrigger(store, key),
          bindHold(element, {
            keys: [],
            disabled: () => !!part.props.disabled,
            onPress({ input, event }) {
              // The first area to be asked marks the event, and others that get the same event
              // then decline it. Mouse and pen are left to `contextmenu`.
              if (input !== 'touch' || waiting.has(event)) return false;
              waiting.add(event);
              return true;
            },
            onHold({ event }) {
              const { clientX: x, clientY: y } = event as PointerEvent;
              const { payload } = part.props;
              part.api.internal.contextOpen({ x, y }, { event, by: 'touch', key, payload });
              return false;
            },
          }),
        ];
        return joinReleases(releases);
      },
    }),
  },
};
