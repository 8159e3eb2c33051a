/** A text field with what stands beside it, such as the button that clears it. */
import { flagAttrs } from '#weftkit/core/components/input/text-slot.ts';
import { watchFieldsets } from '#weftkit/core/foundation/forms/disabled.ts';
import { watchValue, writeValue } from '#weftkit/core/foundation/forms/field-value.ts';
import { focusFromSurroundings, textFields } from '#weftkit/core/foundation/forms/text-field.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';

/** All false while there is no field. */
type GroupState = { filled: boolean; disabled: boolean; readOnly: boolean };

/**
 * querySelector gives the first match in document order, so a group with several fields follows
 * the first one. Hidden inputs are passed over, because nobody types in them.
 */
const FIELDS = 'input:not([type="hidden"]), textarea';
const EMPTY: GroupState = { filled: false, disabled: false, readOnly: false };

export const inputGroup = definePrimitive({
  name: 'input',
  state: () => EMPTY,
  api({ store, element }) {
    const control = () => element('group')?.querySelector<TextField>(FIELDS) ?? undefined;
    return {
      control,
      // Asks the store rather than the button, so a call through the api is held back as well
      // while the field is disabled or read-only. A field listed in textFields clears through its
      // own api; a plain one is written to as if by the user.
      clear(event?: Event) {
        const field = control();
        const { disabled, readOnly } = store.get();
        if (!field || disabled || readOnly) return;
        const known = textFields.get(field);
        if (known) known.internal.clearPress(event);
        else writeValue(field, '', { asUser: true });
        // Once the field is empty the button is no longer present, so the focus goes to the field.
        field.focus();
      },
      internal: { update: (patch: Partial<GroupState>) => store.set(patch) },
    };
  },
  agent: { shown: () => false },
  slots: (slot) => ({
    group: slot({
      state: (state) => state,
      attrs: flagAttrs,
      press: ({ el, api }, event) => focusFromSurroundings(event, el, api.control()),
      bind: (element, { api }) => followField(element, api.control, api.internal.update),
    }),
    clear: slot({
      state: (state) => state,
      present: ({ filled, disabled, readOnly }) => filled && !disabled && !readOnly,
      attrs: (state) => ({ type: 'button', ...flagAttrs(state) }),
      press: ({ api }, event) => api.clear(event),
    }),
  }),
});

/** Tells the state of the field in a group, whichever one it is. */
function followField(
  group: HTMLElement,
  find: () => TextField | undefined,
  update: (state: GroupState) => void,
) {
  let field: TextField | undefined;
  const releases: (() => void)[] = [];
  let bound = true;
  // Made once from an array that look fills later, so the releases of whichever field is followed
  // run through the same call.
  const leave = joinReleases(releases);
  const read = () => {
    if (!field) return update(EMPTY);
    const { value, readOnly } = field;
    // This matches also when a fieldset around the field is disabled, which field.disabled doesn't
    // tell.
    update({ filled: value !== '', disabled: field.matches(':disabled'), readOnly });
  };
  const look = () => {
    const found = find();
    // Other nodes come and go in the group as well. While the field is the same, its watchers stay
    // as they are.
    if (found === field) return;
    leave();
    field = found;
    if (found) {
      const attributes = new MutationObserver(read);
      attributes.observe(found, { attributeFilter: ['disabled', 'readonly'] });
      releases.push(watchValue(found, read), watchFieldsets(found, read), () =>
        attributes.disconnect(),
      );
    }
    read();
  };
  const children = new MutationObserver(look);
  children.observe(group, { subtree: true, childList: true });
  // The field binds after the group, and may be filled by then.
  queueMicrotask(() => {
    // The group may be released before this runs, and watchers set up then would have nobody to
    // end them.
    if (bound) look();
  });
  return () => {
    bound = false;
    children.disconnect();
    leave();
  };
}
