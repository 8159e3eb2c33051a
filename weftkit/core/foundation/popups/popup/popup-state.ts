/** The state and the options that popups share. */
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveFromOptions } from '#weftkit/core/foundation/kernel/derive.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type {
  DismissAttempt,
  PopupOptions,
  PopupState,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** The options of every component that opens. */
export const openOptions = {
  container: typed<Element | null>('value'),
  open: 'boolean',
  defaultOpen: 'boolean',
  onOpenChange: 'callback',
  onOpenChangeComplete: typed<(open: boolean) => void>('callback'),
  onPayloadChange: typed<(payload: unknown, details: ChangeDetails) => void>('callback'),
  controller: 'value',
} as const;

/** The options of components that may refuse to be dismissed. */
export const dismissOptions = {
  dismissible: 'boolean',
  onDismissAttempt: typed<(attempt: DismissAttempt) => void>('callback'),
} as const;

export function popupState({ open, defaultOpen = false }: PopupOptions): PopupState {
  const starts = open ?? defaultOpen;
  return {
    open: starts,
    mounted: starts,
    trigger: null,
    payload: undefined,
    titled: null,
    described: false,
    modal: false,
    presentation: 'popover',
  };
}

/** For the items in a popup, which read nothing of its state: there may be hundreds of them. */
export const popupSkips = {
  open: [],
  mounted: [],
  trigger: [],
  payload: [],
  titled: [],
  described: [],
  modal: [],
  presentation: [],
} as const satisfies Record<keyof PopupState, readonly never[]>;

/** State that follows whenever the owner opens or closes the popup through its options. */
export function deriveOpen<State extends { open: boolean }, Key extends keyof State & string>(
  context: Pick<PrimitiveContext<object, State>, 'store' | 'options'>,
  keys: readonly Key[],
  derive: (open: boolean, state: State) => Partial<Pick<State, Key>>,
) {
  deriveFromOptions(context, keys, ({ open }, state) =>
    open === undefined || open === state.open ? undefined : derive(open, state),
  );
}
