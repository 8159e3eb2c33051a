/** A list is named by whatever names the control that it belongs to. */
import { labelId, labelsOf } from '#weftkit/core/foundation/forms/labels.ts';
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/** The ids of elements that name a control, or a name of its own. */
export type FieldName = { readonly labelledBy: string } | { readonly label: string };

/** What names a control, other than the label part of the component with this id. */
export function fieldNameOf(element: Element, id: string): FieldName | null {
  const written = element.getAttribute('aria-labelledby');
  if (written && written !== `${id}-label`) return { labelledBy: written };
  const labelledBy = labelsOf(element).map(labelId).join(' ');
  if (labelledBy) return { labelledBy };
  const label = element.getAttribute('aria-label');
  return label ? { label } : null;
}

/** Tells the state the name of a control, once the parts around it are bound. */
export function bindFieldName(
  element: Element,
  store: PrimitiveStore<{ fieldName: FieldName | null }>,
  id: string,
) {
  afterBind(() => {
    const fieldName = fieldNameOf(element, id);
    if (!sameWithin(fieldName, store.get().fieldName)) store.set({ fieldName });
  });
}

/** The name of a list: the component's own label, else the control's, else the control itself. */
export function listName(
  state: { readonly labeled: boolean | null; readonly fieldName: FieldName | null },
  id: string,
): Attributes {
  const { labeled, fieldName } = state;
  if (labeled) return { 'aria-labelledby': `${id}-label` };
  if (fieldName && 'label' in fieldName) return { 'aria-label': fieldName.label };
  return { 'aria-labelledby': fieldName?.labelledBy ?? `${id}-input` };
}
