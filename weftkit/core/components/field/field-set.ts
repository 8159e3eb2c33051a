/** Groups of fields. A fieldset names, describes and disables what it holds. */
import { isDisabled, watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { onIdChange } from '#weftkit/core/foundation/kernel/id-changes.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';

type FieldSetState = {
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  /** The ids of the parts that are in the page. */
  legends: readonly string[];
  descriptions: readonly string[];
};

const disabledAttr = (state: FieldSetState) => (isDisabled(state) ? '' : undefined);

/** Several legends without ids of their own share one. */
const idList = (ids: readonly string[]) => [...new Set(ids)].join(' ') || undefined;

export const fieldSet = definePrimitive({
  name: 'field',
  options: { disabled: 'boolean' },
  // Both lists start empty and fill through `register` as legends and descriptions bind. Until
  // then `idList` gives undefined, so the set refers to no parts.
  state: (): FieldSetState => ({
    disabled: false,
    formDisabled: false,
    legends: [],
    descriptions: [],
  }),
  // A missing `disabled` becomes false, so an owner who takes the option away enables the set
  // again.
  sync: ({ disabled = false }) => ({ disabled }),
  api: (context) => ({
    descriptionId: descriptionIds(context),
    register: (list: 'legends' | 'descriptions', id: string) =>
      keyWhileBound(context.store, list, id),
  }),
  agent: { shown: () => false },
  slots: (slot) => ({
    set: slot({
      state: (state) => ({ disabled: isDisabled(state) }),
      // The native attribute follows the set's own option alone, while `data-disabled` is worked
      // out from the whole state, `formDisabled` included.
      attrs: (state) => ({
        disabled: state.disabled ? '' : undefined,
        'aria-labelledby': idList(state.legends),
        'aria-describedby': idList(state.descriptions),
        'data-disabled': disabledAttr(state),
      }),
      bind: (element, { store }) => watchFormDisabled(element, store),
    }),
    legend: slot({
      props: { id: 'string' },
      state: (state) => ({ disabled: isDisabled(state) }),
      // Two legends under the id `f` without an `id` prop both become `f-legend`, and `idList`
      // then names that id just once.
      attrs: (state, { id, props }) => ({
        id: props.id ?? `${id}-legend`,
        'data-disabled': disabledAttr(state),
      }),
      bind: (element, { api }) => registerById(element, (id) => api.register('legends', id)),
    }),
    description: slot({
      props: { id: 'string', value: 'id' },
      state: (state) => ({ disabled: isDisabled(state) }),
      attrs: (state, { api, key, props }) => ({
        id: props.id ?? api.descriptionId(key),
        'data-disabled': disabledAttr(state),
      }),
      bind: (element, { api }) => registerById(element, (id) => api.register('descriptions', id)),
    }),
  }),
});

export const fieldGroup = definePrimitive({
  name: 'field',
  agent: { shown: () => false },
  slots: (slot) => ({ group: slot({}) }),
});

/** The first description has the plain id, the others are told apart by their keys. */
export const descriptionIds =
  ({ id, parts }: Pick<PrimitiveContext, 'id' | 'parts'>) =>
  (key: string) => {
    // The parts are looked up at each call, so the plain id goes to whichever description comes
    // first at that moment. Under `f`, with the keys `a` and `b` in that order, `a` gets
    // `f-description` and `b` gets `f-description-` followed by its key as an id part. A
    // description with an empty key gets the plain id too.
    const first = Array.from(parts()).find(({ slot }) => slot === 'description');
    const base = `${id}-description`;
    return !key || first?.key === key ? base : `${base}-${idPart(key)}`;
  };

/** Keeps an element registered under its id, also when that changes. */
export function registerById(element: HTMLElement, register: (id: string) => () => void) {
  let leave = register(element.id);
  // The old id is given up before the new one is registered. Because `leave` is replaced here, the
  // final release drops the id registered last and not the first one.
  const unwatch = onIdChange(element, () => {
    leave();
    leave = register(element.id);
  });
  // Watching ends first, so no later id change can register the element again after it has left.
  return () => {
    unwatch();
    leave();
  };
}
