/**
 * A text of several lines in which chips stand for people, channels and other things.
 *
 * People edit it as they would any text; to its owner it is a value of texts and tokens.
 */

import type { Token } from '#common/texts/token.ts';
import { bindTokenEditing } from '#weftkit/core/components/token-input/token-editing.ts';
import {
  createTokenInputApi,
  type TokenInputApi,
} from '#weftkit/core/components/token-input/token-input-api.ts';
import { tokensOf } from '#weftkit/core/components/token-input/token-input-model.ts';
import {
  syncTokenInput,
  type TokenInputState,
  tokenInputOptions,
  tokenInputState,
} from '#weftkit/core/components/token-input/token-input-state.ts';
import { createTokenView } from '#weftkit/core/components/token-input/token-input-view.ts';
import { controlSlotState, isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { bindValueInput, hiddenInputAttrs } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { flag } from '#weftkit/core/foundation/kernel/attributes.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { Attributes, BoundPart } from '#weftkit/core/foundation/kernel/slot.ts';
import { writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';

/**
 * Values keep line breaks as plain newlines, which pre-wrap makes visible along with runs of
 * blanks. The :where selectors have no specificity, so an ordinary rule of the application wins
 * over these.
 */
const STYLE = `
  :where([data-slot="token-input-editor"]) {
    white-space: pre-wrap;
    overflow-wrap: anywhere;
    unicode-bidi: plaintext;
  }
  :where([data-slot="token-input-host"]) {
    user-select: all;
    /* A name runs in its own direction, and turns nothing around it. */
    unicode-bidi: plaintext;
  }`;

/**
 * Taken when an id isn't in the value, so that the token slot can read type and status without a
 * check; having no status, it is neither pending nor unresolved.
 */
const UNKNOWN: Token = { id: '', type: '', value: '', label: '' };

const tokenOf = ({ value }: TokenInputState, id: string) =>
  tokensOf(value).find((token) => token.id === id) ?? UNKNOWN;

/**
 * Compares whole ids, as a search in the joined string would find t1 in "t12 t13".
 */
const isSelected = ({ selected }: TokenInputState, id: string | undefined) =>
  id !== undefined && selected.split(' ').includes(id);

const lockAttrs = (state: TokenInputState): Attributes => ({
  'data-disabled': flag(isDisabled(state)),
  'data-readonly': flag(state.readOnly),
});

export const tokenInput = definePrimitive({
  name: 'token-input',
  options: tokenInputOptions,
  state: tokenInputState,
  sync: syncTokenInput,
  live: ['selected'],
  api: createTokenInputApi,
  agent: { actions: ['setValue', 'insert', 'removeToken', 'clear'] },
  slots: (slot) => ({
    editor: slot({
      role: 'textbox',
      focus: 'native',
      props: { placeholder: 'string' },
      selects: { selected: [], hosts: [] },
      // Counting segments is enough, because the normal form holds no empty texts: [''] becomes
      // []. A lone token or line break is not empty.
      state: (state) => ({ ...controlSlotState(state), empty: state.value.length === 0 }),
      // Only a disabled editor stops being editable. A read-only one keeps its caret and
      // selection, so contenteditable doesn't hold back edits there.
      attrs: (state, { id, props }) => ({
        id: `${id}-editor`,
        dir: 'auto',
        'aria-multiline': 'true',
        contenteditable: isDisabled(state) ? 'false' : 'true',
        'aria-placeholder': props.placeholder,
        'aria-disabled': isDisabled(state) ? 'true' : undefined,
        'aria-readonly': state.readOnly ? 'true' : undefined,
        'aria-required': state.required ? 'true' : undefined,
        'data-empty': flag(state.value.length === 0),
        ...lockAttrs(state),
      }),
      bind: (element, part) => bindEditor(element, part),
    }),
    token: slot({
      props: { token: 'key' },
      // Whoever renders a token does it again when the token changes.
      selects: { value: [], hosts: [] },
      state: (state, { props }) => {
        const token = tokenOf(state, props.token);
        return {
          token,
          selected: isSelected(state, props.token),
          pending: token.status === 'pending',
          unresolved: token.status === 'unresolved',
          disabled: isDisabled(state),
          readOnly: state.readOnly,
        };
      },
      attrs(state, { props }) {
        const { type, status } = tokenOf(state, props.token);
        return {
          'data-token-type': type,
          'data-pending': flag(status === 'pending'),
          'data-unresolved': flag(status === 'unresolved'),
          ...lockAttrs(state),
        };
      },
      // This marks the part that renders a token; bindEditor sets the same attribute on the chip's
      // host in the text.
      live: (state, { props }) => ({ 'data-selected': flag(isSelected(state, props.token)) }),
    }),
    'token-remove': slot({
      props: { token: 'key' },
      selects: { value: [], selected: [], hosts: [] },
      attrs: (state) => ({ 'aria-hidden': 'true', ...lockAttrs(state) }),
      // The press is no reason to leave the text.
      on: { pointerdown: (event) => event.preventDefault() },
      press({ store, api, props }, event) {
        // Asked at the time of the press, since the data attributes of lockAttrs block no event.
        if (isLocked(store.get())) return;
        api.removeToken(props.token, { reason: 'remove-press', event });
      },
    }),
    'form-input': slot({
      selects: { selected: [], hosts: [] },
      // An editable element takes no part in a form, so this field carries the name and the value
      // as text. While disabled, it is left out of what the form sends.
      attrs: (state, { id, api }) => ({
        id: `${id}-form-input`,
        name: state.name,
        value: api.internal.text(),
        form: state.form,
        required: flag(state.required),
        disabled: flag(isDisabled(state)),
        ...hiddenInputAttrs,
      }),
      bind: (input: HTMLTextAreaElement, { api, store }) =>
        bindValueInput(input, {
          value: api.internal.text,
          subscribe: store.subscribe,
          // Wrapped, so that nothing the caller passes along reaches api.focus as an argument.
          focus: () => api.focus(),
          reset: api.internal.reset,
          disabled: api.internal.setFormDisabled,
          autofill: api.internal.restore,
        }),
    }),
  }),
});

function bindEditor(
  element: HTMLElement,
  { api, store }: BoundPart<TokenInputState, TokenInputApi, unknown>,
) {
  const { internal } = api;
  writeStyle(element.ownerDocument, 'weftkit-token-input', STYLE);
  const view = createTokenView(element, {
    describe: internal.describe,
    customContent: () => store.get().custom,
    onHosts: internal.countHosts,
  });

  let bound = true;
  // Has to read the element before anything is rendered into it. The static markup of the latest
  // value is compared with what is there: if the page showed "ab" and now holds "abc", the result
  // is ['abc']. Equal markup, or an element without children, gives undefined, so a newly created
  // element doesn't wipe the value.
  const typed = view.typedBeforeBind(internal.latest());
  if (typed) {
    // Waits until this function has returned, so that the view is set and the subscription stands
    // when the value changes. A release may come first, and then the text is dropped.
    queueMicrotask(() => {
      if (bound) api.setValue(typed, { reason: 'input-change' });
    });
  }

  let { selected, custom } = store.get();
  const update = () => {
    const state = store.get();
    // Comes before the early return below, which would otherwise swallow a change of custom that
    // leaves the selection as it was. The view asks customContent again for each label, so the
    // store must already hold the new state.
    if (state.custom !== custom) {
      custom = state.custom;
      view.showLabels();
    }
    if (state.selected === selected) return;
    selected = state.selected;
    // Goes through all hosts, so that chips which left the selection lose the mark too. Only the
    // attribute changes; the nodes, and the caret among them, stay.
    for (const { id } of view.hosts()) {
      view.hostElement(id)?.toggleAttribute('data-selected', isSelected(state, id));
    }
  };
  // The api gets the view before editing is bound, as the editing code is handed this same api.
  internal.setView(view);
  return joinReleases([
    store.subscribe(update),
    bindTokenEditing(element, view, api),
    () => {
      bound = false;
      // The api lets go of the view first, because destroy empties the list of hosts and then
      // calls countHosts once more.
      internal.setView(undefined);
      view.destroy();
    },
  ]);
}
