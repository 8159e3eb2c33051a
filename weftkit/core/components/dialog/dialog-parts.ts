/** The parts of a dialog. */

import type {
  CloseAction,
  DialogApi,
  DialogState,
} from '#weftkit/core/components/dialog/dialog-api.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { settleFlag } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { trackKeyboard } from '#weftkit/core/foundation/platform/keyboard.ts';
import { registerPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';
import { shortcutTrigger } from '#weftkit/core/foundation/popups/opening/shortcut-trigger.ts';
import { popupContentAttrs } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import {
  bindPopupContent,
  extendSlot,
  focusProps,
  popupDescription,
  popupTitle,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { shortcutSlot } from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

/**
 * The slots share the dialog's state: mounted decides what is present, stack and nested describe
 * dialogs opened from one another, and pending holds the key of the one close button whose action
 * runs.
 */
export function dialogSlots(slot: SlotMaker<DialogState, DialogApi>) {
  const trigger = shortcutTrigger(slot);
  return {
    trigger: extendSlot(trigger, {
      // The undefined has to come after the trigger's own attributes to replace them. It applies
      // just when modal is exactly true; with other values the trigger keeps its aria-expanded.
      attrs: (state, part) => ({
        ...trigger.attrs?.(state, part),
        // Nobody reaches the trigger of a modal dialog that is open, so it would only ever say no.
        ...(state.modal === true && { 'aria-expanded': undefined }),
      }),
    }),

    backdrop: slot({
      role: 'presentation',
      state: ({ open, nested, stack }) => ({ open, nested, nestedOpen: stack > 0 }),
      // keepMounted is a prop of the content, read from there so that both parts stay present or
      // go together.
      present: ({ mounted }, { api }) => mounted || !!api.internal.contentProps().keepMounted,
      // A backdrop that is kept while the dialog isn't mounted has to be hidden, or it would go on
      // covering the page.
      attrs: ({ open, mounted, nested, stack }) => ({
        hidden: mounted ? undefined : '',
        ...openAttrs(open),
        ...nestingAttrs(nested, stack),
      }),
      bind(element, { api }) {
        const { preset, popup } = api.internal;
        preset.resetStyles?.bind(element);
        return joinReleases([registerPopupElement(element), popup.backdrop(element)]);
      },
    }),

    content: slot({
      role: (_state, { api }) => api.internal.role,
      roles: ['dialog', 'alertdialog'],
      props: {
        ...focusProps,
        container: typed<Element | null>('value'),
        keepMounted: 'boolean',
        inline: 'boolean',
      },
      // The key of the running button is reduced to a yes or no. With two dialogs above this one,
      // stack is 2 and nestedOpen is true.
      state: ({ open, modal, nested, stack, payload, pending, presentation }) => ({
        open,
        modal,
        nested,
        nestedOpen: stack > 0,
        stack,
        payload,
        pending: pending !== null,
        presentation,
      }),
      present: ({ mounted }, { props }) => mounted || !!props.keepMounted,
      // The description is referred to by id only while described is set, so that aria-describedby
      // doesn't name an element that isn't there.
      attrs(state, { id, api }) {
        const { preset, triggerName } = api.internal;
        return {
          ...popupContentAttrs(state, id),
          ...triggerName?.contentAttrs(state, id),
          'aria-describedby': state.described ? `${id}-description` : undefined,
          ...nestingAttrs(state.nested, state.stack),
          'data-presentation': preset.presentation && state.presentation,
        };
      },
      // Gives stylesheets the number of dialogs above this one, 0 for the topmost.
      live: ({ stack }) => ({ style: css({ '--dialog-stack': stack }) }),
      on: { keydown: (event, { api }) => api.internal.popup.keydown(event) },
      bind(element, { store, key, api }) {
        settleFlag(store, 'titled');
        const releases = [bindPopupContent(element, api.internal, key)];
        // The presentation is read once, while binding; a later change neither starts nor stops
        // the keyboard tracking.
        if (store.get().presentation !== 'sheet') releases.push(trackKeyboard(element));
        return joinReleases(releases);
      },
    }),

    title: popupTitle(slot),
    description: popupDescription(slot),

    close: slot({
      props: { id: 'id', value: 'string', action: typed<CloseAction>('action') },
      // An error belongs to one button. It stays until that button's action is started again or
      // the dialog is opened anew.
      state: ({ pending, errors }, { key }) => ({ pending: pending === key, error: errors[key] }),
      // While the action of save runs, save is busy and pending, and a cancel button beside it
      // gets data-disabled. Both carry aria-disabled, which leaves them focusable; closePress is
      // what ignores their presses.
      attrs({ pending }, { key }) {
        const runs = pending === key;
        return {
          type: 'button',
          'aria-busy': runs ? 'true' : undefined,
          'aria-disabled': pending === null ? undefined : 'true',
          'data-pending': runs ? '' : undefined,
          'data-disabled': pending === null || runs ? undefined : '',
        };
      },
      // Without an action the dialog is asked to close at once with the button's value. With one,
      // it is asked to close after the action succeeds, and a failure is stored under this key.
      press: ({ key, props, api }, event) => api.internal.closePress(key, props, event),
    }),

    shortcut: shortcutSlot(
      slot,
      (_state, { api }, element) => element && api.internal.shortcutOf(element),
    ),
  };
}

/**
 * Each is a flag: an empty text where it holds, undefined where it doesn't. A nested dialog with
 * nothing above it gets data-nested alone.
 */
const nestingAttrs = (nested: boolean, stack: number) => ({
  'data-nested': nested ? '' : undefined,
  'data-nested-open': stack > 0 ? '' : undefined,
});
