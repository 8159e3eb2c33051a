/*
 * Builds a text area from the shared text field pieces, and adds a key that submits and a height
 * that follows the text. A keydown on the root goes to submitKey, which reads the options at that
 * moment and calls the owner or the form. Binding the element joins two releases: that of the text
 * field api, and that of followGrowth, which watches the store for autoResize.
 */
import { fitContent } from '#weftkit/core/components/input/fit-content.ts';
import {
  textAttrs,
  textSlotProps,
  textSlotState,
} from '#weftkit/core/components/input/text-slot.ts';
import { isSubmitKey } from '#weftkit/core/foundation/forms/submit-key.ts';
import {
  syncText,
  type TextState,
  textFieldApi,
  textOptions,
  textState,
} from '#weftkit/core/foundation/forms/text-field.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

type TextareaState = TextState & { autoResize: boolean };

export const textarea = definePrimitive({
  name: 'textarea',
  options: {
    ...textOptions,
    /** Grows and shrinks with the text. */
    autoResize: 'boolean',
    onSubmit: typed<(value: string, event: KeyboardEvent) => void>('callback'),
    /** "enter", or anything else for Enter with the command key. Without it no key submits. */
    submitShortcut: 'string',
  },
  state: (options): TextareaState => ({ ...textState(options), autoResize: false }),
  sync: (options) => ({ ...syncText(options), autoResize: options.autoResize ?? false }),
  live: ['value'],
  api(context) {
    const api = textFieldApi(context);
    const submitKey = (event: KeyboardEvent, form: HTMLFormElement | null) => {
      const { onSubmit, submitShortcut } = context.options();
      // Any other key, or a shortcut with neither an onSubmit nor a form to receive it, returns
      // here and keeps its default, such as the line break of Enter.
      if (!submitShortcut || !isSubmitKey(event, submitShortcut) || !(onSubmit ?? form)) return;
      event.preventDefault();
      // An onSubmit takes the place of the form. requestSubmit validates the fields and fires the
      // submit event, which submit() would skip.
      if (onSubmit) onSubmit(api.getValue(), event);
      else form?.requestSubmit();
    };
    return { ...api, internal: { ...api.internal, submitKey } };
  },
  agent: { actions: ['setValue', 'clear'] },
  slots: (slot) => ({
    root: slot({
      props: textSlotProps,
      state: textSlotState,
      attrs: textAttrs,
      on: {
        keydown: (event, { el, api }) =>
          api.internal.submitKey(event, (el as HTMLTextAreaElement).form),
      },
      bind(element: HTMLTextAreaElement, { api, store }) {
        return joinReleases([api.internal.bind(element), followGrowth(element, store)]);
      },
    }),
  }),
});

function followGrowth(field: HTMLTextAreaElement, store: PrimitiveStore<TextareaState>) {
  let stop: (() => void) | undefined;
  const end = () => {
    stop?.();
    stop = undefined;
  };
  // Runs on store changes of other values too. While stop is set the height is already followed,
  // so fitContent isn't started twice.
  const update = () => {
    if (!store.get().autoResize) end();
    else stop ??= fitContent(field);
  };
  update();
  const leave = store.subscribe(update);
  // Unsubscribes first, so that no update can start the fitting again after its end.
  return () => {
    leave();
    end();
  };
}
