/**
 * The value of a native text field: reported, refused and reset as every value of the kit is, while
 * the field itself keeps its typing, its selection and its undo.
 */
import { watchValue, writeValue } from '#weftkit/core/foundation/forms/field-value.ts';
import { onReset } from '#weftkit/core/foundation/forms/reset.ts';
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveState } from '#weftkit/core/foundation/kernel/derive.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';

export const textOptions = {
  value: 'string',
  defaultValue: 'string',
  onValueChange: 'callback',
  controller: 'value',
} as const;

type TextOptions = OptionValues<typeof textOptions>;

export type TextState = { value: string; filled: boolean };

type Cause = { readonly reason?: string; readonly event?: Event | undefined };

type TextFieldApi = ReturnType<typeof textFieldApi>;

/** The operations behind a field, for whoever finds only its element. */
export const textFields = new WeakMap<Element, TextFieldApi>();

const INTERACTIVE = 'button, a[href], input, textarea, select, label, [tabindex]';

export const textState = ({ value, defaultValue }: TextOptions) =>
  stateOf(value ?? defaultValue ?? '');

export const syncText = ({ value }: TextOptions) => (value === undefined ? {} : stateOf(value));

const stateOf = (value: string): TextState => ({ value, filled: value !== '' });

/** The operations of a component whose root is the text field. */
export function textFieldApi(context: PrimitiveContext<TextOptions, TextState>) {
  const { store, options, element } = context;
  const change = createChange(context);
  deriveState(context, ['filled'], ({ value }) => ({ filled: value !== '' }));

  let writing = false;
  const isControlled = () => options().value !== undefined;
  const field = () => element('root') as TextField | undefined;
  /** Takes over what the field shows, which nobody has to be asked about. */
  const adopt = ({ value }: TextField) => {
    if (!isControlled()) store.set({ value });
  };

  const setValue = (value: string, { reason = 'imperative', event }: Cause = {}) => {
    if (!change('value', value, { reason, event })) return false;
    const shown = field();
    if (!shown || shown.value === value) return true;
    writing = true;
    try {
      // The page's own handlers are to hear of it as of typing.
      writeValue(shown, value, { asUser: true });
    } finally {
      writing = false;
    }
    return true;
  };
  const clear = (cause?: Cause) => setValue('', cause);

  const hear = (typed: TextField, event: InputEvent | CompositionEvent) => {
    const { value } = store.get();
    if (writing || typed.value === value) return;
    if (change('value', typed.value, { reason: 'input-change', event })) return;
    if (!('isComposing' in event && event.isComposing)) takeBack(typed, store.get().value);
    // An input method must keep its word until it is written, and React, which holds the value of a
    // controlled field, would take it away on hearing of it.
    else if (isControlled()) event.stopPropagation();
  };

  const reset = (shown: TextField) => {
    const target = options().defaultValue ?? shown.value;
    const accepted = change('value', target, { reason: 'reset' });
    if (!accepted || !isControlled()) writeValue(shown, store.get().value);
  };

  const api = {
    getValue: () => store.get().value,
    /** Tells whether the value changed. */
    setValue,
    clear,
    focus: () => field()?.focus(),

    internal: {
      /** The browser tells of a changed text only once the person leaves the field. */
      settle: () => dispatchChange(field(), ['change']),
      clearPress: (event?: Event) => clear({ reason: 'clear-press', event }),

      bind(bound: TextField) {
        textFields.set(bound, api);
        if (!isControlled() && !bound.value && !bound.defaultValue) {
          writeValue(bound, store.get().value);
        }
        // The browser, or somebody quick, may have filled the field already.
        adopt(bound);
        return joinReleases([
          () => textFields.delete(bound),
          watchValue(bound, (cause) => cause === 'write' && adopt(bound)),
          on(bound, 'input', (event) => hear(bound, event as InputEvent)),
          on(bound, 'compositionend', (event) => hear(bound, event)),
          onReset(bound, () => reset(bound)),
        ]);
      },
    },
  };
  return api;
}

/** A press beside the field, but on nothing else, is meant for the field. */
export function focusFromSurroundings(event: Event, around: Element, field?: HTMLElement) {
  if (!field || !(event.target instanceof Element)) return;
  const pressed = event.target.closest(INTERACTIVE);
  if (!pressed || pressed === around || !around.contains(pressed)) field.focus();
}

/** Shows the old text, with the caret where it was before the new one. */
function takeBack(field: TextField, text: string) {
  const { selectionStart: caret, value } = field;
  field.value = text;
  // Some kinds of fields, such as those for e-mail addresses, hide their caret.
  if (caret === null) return;
  const before = Math.max(0, caret - (value.length - text.length));
  field.setSelectionRange(before, before);
}
