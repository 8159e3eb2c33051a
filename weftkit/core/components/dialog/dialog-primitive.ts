/*
 * Builds a dialog primitive from a name, an alert flag and an option schema, and holds the options
 * that dialogs share. The initial state comes from the given options, `sync` maps options to a
 * partial state, and the api gets the alert flag with any extra rules. An extension can add slots
 * of its own beside the shared ones.
 */
import {
  type DialogApi,
  type DialogOptions,
  type DialogRules,
  type DialogState,
  dialogApi,
  type PersistentElements,
} from '#weftkit/core/components/dialog/dialog-api.ts';
import { dialogSlots } from '#weftkit/core/components/dialog/dialog-parts.ts';
import { type OptionsSchema, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { initialApple } from '#weftkit/core/foundation/platform/platform.ts';
import {
  dismissOptions,
  openOptions,
  popupState,
} from '#weftkit/core/foundation/popups/popup/popup-state.ts';

/** The options that every dialog has. */
export const dialogOptions = {
  ...openOptions,
  ...dismissOptions,
  persistentElements: typed<PersistentElements>('list'),
  pendingAnnouncement: 'string',
} as const;

type Extension<Slots> = {
  readonly slots?: (slot: SlotMaker<DialogState, DialogApi>) => Slots;
  /** Called once for each dialog. */
  readonly rules?: () => DialogRules;
};

export type DialogSlots = ReturnType<typeof dialogSlots>;

/** Makes a kind of dialog. An `alert` always has the person's whole attention. */
export function defineDialog<
  const Schema extends OptionsSchema,
  Slots extends object = Record<never, never>,
>(name: string, alert: boolean, options: Schema, { slots, rules }: Extension<Slots> = {}) {
  // A missing `modal` counts as true. With `modal: false` a plain dialog gets false, while an
  // alert still gets true.
  const modalOf = ({ modal = true }: DialogOptions) => alert || modal;
  return definePrimitive<Schema, DialogState, DialogApi, DialogSlots & Slots>({
    name,
    options,
    state: (given: DialogOptions) => ({
      ...popupState(given),
      presentation: 'dialog',
      modal: modalOf(given),
      nested: false,
      stack: 0,
      pending: null,
      errors: {},
      apple: initialApple(),
      inForm: false,
    }),
    // `open` is left out when the owner doesn't give it, so no undefined stands in for the state's
    // own value.
    sync: (given: DialogOptions) => ({
      modal: modalOf(given),
      ...(given.open !== undefined && { open: given.open }),
    }),
    api: (context) => dialogApi(context, alert, rules?.()),
    // The extension's slots are spread last, so one with the same name replaces the shared slot.
    slots: (slot) => ({ ...dialogSlots(slot), ...(slots?.(slot) as Slots) }),
    agent: { actions: ['setOpen'] },
  });
}
