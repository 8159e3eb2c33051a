/**
 * A form control with its label, its descriptions and its errors.
 *
 * The field names and describes the control, and shows an error only once somebody tried to submit
 * the form: nobody is told off while they still type.
 */

import { announceError } from '#weftkit/core/components/field/announce-error.ts';
import { bindControl } from '#weftkit/core/components/field/bind-control.ts';
import {
  controlAttrs,
  dataAttrs,
  errorShown,
  type FieldState,
  fieldState,
  isInvalid,
  isShown,
  matchAttribute,
} from '#weftkit/core/components/field/field-attrs.ts';
import { nearestField, VALID } from '#weftkit/core/components/field/field-control.ts';
import { bindFieldRoot } from '#weftkit/core/components/field/field-root.ts';
import { descriptionIds, registerById } from '#weftkit/core/components/field/field-set.ts';
import { activateControl, findControl } from '#weftkit/core/foundation/forms/control.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { fieldControlId, isLabelable } from '#weftkit/core/foundation/forms/labels.ts';
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { flagWhileBound, keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';

/** What only the control reads of the state, and then what only the two read that name each other. */
const onlyControl = {
  name: [],
  labels: [],
  descriptions: [],
  errors: [],
  bound: [],
  namedByContent: [],
} as const;
/**
 * The label reads `controlId` and `labelable` for its `for`, so it selects with `onlyControl`. The
 * root, the descriptions and the errors read neither and use this wider set.
 */
const onlyNames = { ...onlyControl, controlId: [], labelable: [] } as const;

export const field = definePrimitive({
  name: 'field',
  options: { name: 'string', disabled: 'boolean', invalid: 'boolean' },
  // While `bound` is false, `references` answers with the expected ids instead of these empty
  // lists, so a control can be rendered with its label's id before any part has registered.
  state: (): FieldState => ({
    disabled: false,
    formDisabled: false,
    name: undefined,
    external: undefined,
    focused: false,
    revealed: false,
    validity: VALID,
    required: false,
    labels: [],
    descriptions: [],
    errors: [],
    bound: false,
    controlId: undefined,
    labelable: true,
    namedByContent: false,
  }),
  // A missing `invalid` leaves `external` undefined, and the controls' own validity counts. False
  // is a decision too: the field is then not invalid, whatever the browser says.
  sync: ({ name, disabled = false, invalid }) => ({ name, disabled, external: invalid }),
  api: createFieldApi,
  agent: { shown: ({ errors }) => errors.length > 0 },
  slots: (slot) => ({
    root: slot({
      selects: onlyNames,
      state: fieldState,
      attrs: dataAttrs,
      bind(element, { id, api, store }) {
        const { bindRoot, rendered, adopt } = api.internal;
        // `bindControl` looks at the control once right away. Its `update` then serves as the
        // root's `onChange`, so parts or ids that change inside the field lead to another look.
        const { update, leave } = bindControl({ id, store, rendered, find: api.control, adopt });
        return joinReleases([bindRoot(element, update), leave]);
      },
    }),
    label: slot({
      props: { id: 'string' },
      selects: onlyControl,
      state: fieldState,
      attrs: (state, { id, props }) => ({
        ...dataAttrs(state),
        id: props.id ?? `${id}-label`,
        for: state.labelable ? (state.controlId ?? fieldControlId(id)) : undefined,
      }),
      press({ el, api }, event) {
        // The browser passes the press on by itself.
        if (el instanceof HTMLLabelElement && el.control) return;
        // Gets here when the label isn't native or has no control that the browser knows, as when
        // `for` was left out because the control isn't labelable.
        api.activate(event);
      },
      bind: (element, { api }) =>
        registerById(element, (id) => api.internal.register('labels', id)),
    }),
    description: slot({
      props: { id: 'string', value: 'id' },
      selects: onlyNames,
      state: fieldState,
      attrs: (state, { key, props, api }) => ({
        ...dataAttrs(state),
        id: props.id ?? api.internal.descriptionId(key),
      }),
      bind: (element, { api }) =>
        registerById(element, (id) => api.internal.register('descriptions', id)),
    }),
    error: slot({
      props: { id: 'string', value: 'id', match: matchAttribute },
      selects: onlyNames,
      // The message is that of the first failing control. It can be empty while the error shows,
      // as when the owner sets `invalid` and the browser finds no fault.
      state: (state) => ({ ...fieldState(state), message: state.validity.message }),
      present: (state, { props }) => errorShown(state, props),
      attrs: (state, { key, props, api }) => ({
        ...dataAttrs(state),
        id: props.id ?? api.internal.errorId(state, key),
      }),
      bind(element, { key, api }) {
        const { register, holdError, announce } = api.internal;
        return joinReleases([
          registerById(element, (id) => register('errors', id)),
          holdError(element, key),
          announce(element),
        ]);
      },
    }),
    control: slot({
      props: { id: 'string', describedBy: 'string' },
      state: fieldState,
      // Ids given as `describedBy` come before the field's own: `hint` in an unbound field `f`
      // without a shown error gives `hint f-description`.
      attrs: (state, { id, props }) => controlAttrs(state, id, props),
      bind: (element, { api }) => api.internal.adopt(element),
    }),
  }),
});

/**
 * Builds what owners call and, under `internal`, what the slots call while they render and bind.
 * `holder`, `quiet` and `timer` live outside the store, so changing them notifies no subscriber.
 */
function createFieldApi(context: PrimitiveContext<object, FieldState>) {
  const { id, store, element, parts } = context;
  const errorBase = `${id}-error`;
  /** The error that shows under the plain id keeps it, even when one before it shows later. */
  let holder: string | undefined;
  /** Whether errors that show now go unannounced: the focus and the control's description tell. */
  let quiet = true;
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Each call starts the timer anew, so when one submit finds several invalid controls, the quiet
  // lasts until the timeout set by the last of them.
  const hush = () => {
    quiet = true;
    clearTimeout(timer);
    timer = setTimeout(() => {
      quiet = false;
    });
  };
  const errorParts = () => Array.from(parts()).filter(({ slot }) => slot === 'error');

  // The control rendered as the field's own comes first. Otherwise the search accepts only what
  // has this root as its nearest field, which leaves out controls of a nested field or in a popup.
  const control = () => {
    const root = element('root');
    return (
      element('control') ?? (root && findControl(root, (found) => nearestField(found) === root))
    );
  };

  return {
    id,
    // Apart from `invalid`: an empty required control that nobody has tried to submit is invalid,
    // yet nothing is shown.
    shown: () => isShown(store.get()),
    disabled: () => isDisabled(store.get()),
    invalid: () => isInvalid(store.get()),
    control,
    activate(event?: Event) {
      const found = control();
      if (found && !isDisabled(store.get())) activateControl(found, event);
    },

    internal: {
      descriptionId: descriptionIds(context),
      errorId(state: FieldState, key: string) {
        // Errors with an `id` prop are passed over, as they don't use this id. If only `b` of the
        // errors `a` and `b` shows in the field `f`, `b` gets `f-error`. Once it is the holder, an
        // `a` that shows later gets `f-error-` followed by its key part.
        const first = errorParts().find(({ props }) => !props.id && errorShown(state, props));
        return !key || key === (holder ?? first?.key) ? errorBase : `${errorBase}-${idPart(key)}`;
      },
      register: (list: 'labels' | 'descriptions' | 'errors', part: string) =>
        keyWhileBound(store, list, part),
      message: () => store.get().validity.message,
      rendered: () => element('control'),

      bindRoot(root: HTMLElement, onChange: () => void) {
        // Errors that already show when the field is bound aren't spoken.
        hush();
        // It stays set: from now on the parts have told their ids.
        flagWhileBound(store, 'bound');
        const release = bindFieldRoot(root, {
          store,
          onChange,
          onInvalid: hush,
          // A shown error without an element yet counts as well, since undefined isn't false. Only
          // one whose element is out of the page is passed over.
          showsError: () =>
            errorParts().some(
              ({ el, props }) => el?.isConnected !== false && errorShown(store.get(), props),
            ),
        });
        // The timer is cleared so that it can't end the quiet that is set here for the next
        // binding.
        return () => {
          release();
          clearTimeout(timer);
          quiet = true;
        };
      },

      holdError(error: HTMLElement, key: string) {
        if (error.id === errorBase) holder = key;
        // Waits a microtask, so an element that is still in the page by then keeps the plain id.
        // The comparison spares another error that became the holder meanwhile.
        return () =>
          queueMicrotask(() => {
            if (holder === key && !error.isConnected) holder = undefined;
          });
      },

      // `quiet` is read once, as the error binds; a later `hush` doesn't silence an error that is
      // already bound.
      announce: (error: HTMLElement) => announceError(error, quiet),

      adopt(found: HTMLElement) {
        afterBind(() => {
          // A plain button keeps its own text in its name: with the label `f-label` and the
          // button's id `save`, `controlAttrs` gives `f-label save`. It therefore doesn't count as
          // labelable, and the label gets no `for`.
          const namedByContent = found.localName === 'button' && !found.role;
          // `controlId` stays undefined for the field's standard id and for an empty one, and the
          // label then falls back to `fieldControlId`.
          store.set({
            controlId: found.id === fieldControlId(id) ? undefined : found.id || undefined,
            namedByContent,
            labelable: isLabelable(found) && !namedByContent,
          });
        });
      },
    },
  };
}
