/** Shows the newest toasts of a toaster in one corner of the window, above everything else. */
import { toastApi } from '#weftkit/core/components/toast/toast-api.ts';
import { toastSlots } from '#weftkit/core/components/toast/toast-parts.ts';
import { hasToasts, type ToastState } from '#weftkit/core/components/toast/toast-state.ts';
import { type Toaster, toast } from '#weftkit/core/components/toast/toaster.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { Align } from '#weftkit/core/foundation/platform/sides.ts';

/** "none" and an empty text stand for no shortcut. */
function shortcutAttribute(text: string | null): string | null | undefined {
  if (text === null) return undefined;
  return text === '' || text === 'none' ? null : text;
}

export const toastRegion = definePrimitive({
  name: 'toast',
  options: {
    toaster: typed<Toaster>('value'),
    side: typed<'top' | 'bottom'>('string'),
    align: typed<Align>('string'),
    maxVisible: 'number',
    expanded: 'boolean',
    shortcut: shortcutAttribute,
    pendingAnnouncement: 'string',
    /** Whether the app placed it itself, so that its toaster needs no other region. */
    placed: 'boolean',
    label: 'string',
  },
  state: (): ToastState => ({
    items: [],
    toaster: toast,
    side: 'bottom',
    align: 'end',
    maxVisible: 3,
    alwaysExpanded: false,
    shortcut: 'F6',
    label: 'Notifications',
    hovered: false,
    focused: false,
    buttons: {},
  }),
  sync: ({
    toaster = toast,
    side = 'bottom',
    align = 'end',
    maxVisible = 3,
    expanded: alwaysExpanded = false,
    shortcut = 'F6',
    label = 'Notifications',
  }) => ({ toaster, side, align, maxVisible, alwaysExpanded, shortcut, label }),
  api: toastApi,
  slots: toastSlots,
  controlled: [],
  agent: { actions: ['pause'], shown: hasToasts },
});
