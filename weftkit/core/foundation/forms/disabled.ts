/** Whether a control is disabled, by itself or by the fieldsets around it. */
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

export const isDisabled = (state: {
  readonly disabled?: boolean;
  readonly formDisabled?: boolean;
}) => state.disabled === true || state.formDisabled === true;

export const isDisabledElement = (element: Element) =>
  element.matches(':disabled') || element.ariaDisabled === 'true';

/** Tells whether a fieldset disables the element, now and whenever that changes. */
export function watchFieldsets(element: Element, onChange: (disabled: boolean) => void) {
  let disabled: boolean | undefined;
  let observer: MutationObserver | undefined;
  let stopped = false;

  const read = () => {
    if (stopped) return;
    const fieldsets = fieldsetsAround(element);
    const next = fieldsets.some((fieldset) => fieldset.disabled && !inLegend(fieldset, element));
    observer?.disconnect();
    const outermost = fieldsets.at(-1);
    if (outermost) {
      // The element may also leave a fieldset, or its legend.
      observer ??= new MutationObserver(read);
      for (let node = element.parentElement; node; node = node.parentElement) {
        observer.observe(node, { childList: true, attributeFilter: ['disabled'] });
        if (node === outermost) break;
      }
    }
    if (next === disabled) return;
    disabled = next;
    onChange(next);
  };
  if (element.isConnected) read();
  else queueMicrotask(read);

  return () => {
    stopped = true;
    observer?.disconnect();
  };
}

/** Keeps the state's `formDisabled`. */
export const watchFormDisabled = (
  element: Element,
  store: PrimitiveStore<{ formDisabled: boolean }>,
) => watchFieldsets(element, (formDisabled) => store.set({ formDisabled }));

/** The nearest one first. */
function fieldsetsAround(element: Element) {
  const found: HTMLFieldSetElement[] = [];
  let fieldset = element.parentElement?.closest('fieldset');
  while (fieldset) {
    found.push(fieldset);
    fieldset = fieldset.parentElement?.closest('fieldset');
  }
  return found;
}

/** What stands in a fieldset's legend stays in use, as the switch that disables the rest. */
function inLegend(fieldset: HTMLFieldSetElement, element: Element) {
  const legend = Array.from(fieldset.children).find((child) => child.localName === 'legend');
  return legend?.contains(element) ?? false;
}
