import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { createInlineEdit } from '#weftkit/core/foundation/lists/inline-edit.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';

// There is only one text to edit.
const ID = 'value';

/** A text that is renamed where it stands. Its owner refuses a text by canceling the change. */
export const inlineEdit = definePrimitive({
  name: 'inline-edit',
  options: {
    value: 'string',
    defaultValue: 'string',
    onValueChange: 'callback',
    disabled: 'boolean',
    /** Whether a letter that is typed on the text begins a new one. Else it takes Enter or F2. */
    typing: 'boolean',
    controller: 'value',
  },
  state: ({ defaultValue = '' }) => ({
    value: defaultValue,
    disabled: false,
    typing: true,
    editing: null as string | null,
  }),
  sync: ({ value, disabled = false, typing = true }) => ({
    disabled,
    typing,
    ...(value !== undefined && { value }),
  }),
  api(context) {
    const { store } = context;
    const change = createChange(context);
    const editor = createInlineEdit(context, {
      key: 'editing',
      value: () => store.get().value,
      commit: (_id, text, details) => change('value', text, details),
      disabled: () => store.get().disabled,
    });
    return {
      /** Shows the field, as Enter does. */
      edit: () => editor.start(ID),
      end: () => editor.end(),
      cancel: editor.cancel,
      rename: (text: string) => change('value', text, { reason: 'imperative' }),
      keydown: (event: KeyboardEvent) =>
        (store.get().typing || event.key === 'Enter' || event.key === 'F2') &&
        editor.keydown(event, ID),
      internal: editor,
    };
  },
  agent: { actions: ['rename'], shown: ({ disabled }) => !disabled },
  slots: (slot) => ({
    root: slot({
      attrs: ({ editing }) => ({ 'data-editing': editing === null ? undefined : '' }),
    }),
    value: slot({
      focus: 'native',
      keys: ['Enter', 'F2'],
      state: ({ value }) => ({ value }),
      attrs: ({ editing, disabled }) => ({
        type: 'button',
        disabled: disabled ? '' : undefined,
        // It stays in its place, and takes the focus back.
        hidden: editing === null ? undefined : '',
      }),
      on: {
        keydown: (event, { api }) => api.keydown(event),
        dblclick: (event, { api }) => api.internal.dblclick(event, ID),
        // What no pointer pressed comes from a key, or from a screen reader.
        click: (event, { api }) => event.detail === 0 && api.internal.start(ID, { event }),
      },
    }),
    input: slot({
      focus: 'native',
      keys: ['Enter', 'Tab', 'Escape'],
      present: ({ editing }) => editing !== null,
      bind: (element: TextField, { api }) => api.internal.bindInput(element),
      on: {
        keydown: (event, { api }) => api.internal.inputKeydown(event),
        focusout(event, { api, el }) {
          // Another window took it, and gives it back.
          if (activeElement(el.ownerDocument) !== el) api.internal.end('focus-out', event);
        },
      },
    }),
  }),
});
