import {
  controlAttrs,
  type FieldState,
  references,
} from '#weftkit/core/components/field/field-attrs.ts';
import { fieldControlId } from '#weftkit/core/foundation/forms/labels.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { applyAttrs } from '#weftkit/core/foundation/kernel/write-attributes.ts';

/**
 * Joins a control that merely stands in the field, such as a plain `input`: the field writes onto it
 * what a control of the kit is rendered with. What its author wrote there stays.
 *
 * Of one that was rendered as the field's own, only what describes it is kept current here: its first
 * render can't know which descriptions there are, and needn't be repeated for them. Gives what looks at
 * the control again, for when something in the field has changed.
 */
export function bindControl(field: {
  readonly id: string;
  readonly store: PrimitiveStore<FieldState>;
  /** The control that was rendered as the field's own, and else any that stands in it. */
  rendered(): HTMLElement | undefined;
  find(): HTMLElement | undefined;
  adopt(control: HTMLElement): void;
}) {
  let control: HTMLElement | undefined;
  let controlId = '';
  let written: Attributes = {};
  /** What the field itself added to the ids that describe the control. */
  let describedBy: readonly string[] = [];
  /** Whether that is more than nothing yet: a control is rendered with what its field expects. */
  let known = false;
  let name: string | undefined;

  const join = (found: HTMLElement) => {
    if (found !== control) {
      written = {};
      describedBy = [];
      name = undefined;
    }
    control = found;
    found.id ||= fieldControlId(field.id);
    controlId = found.id;
    field.adopt(found);
  };

  /** The ids that describe it apart from the field. */
  const ownDescriptions = (described: Element) =>
    (described.getAttribute('aria-describedby')?.split(/\s+/) ?? []).filter(
      (id) => !describedBy.includes(id),
    );
  const describe = (rendered: HTMLElement) => {
    const { descriptions, errors } = references(field.store.get(), field.id);
    const next = [...descriptions, ...errors];
    if (known && !sameWithin(next, describedBy)) {
      const ids = [...ownDescriptions(rendered), ...next].join(' ');
      if (ids) rendered.setAttribute('aria-describedby', ids);
      else rendered.removeAttribute('aria-describedby');
    }
    known = true;
    describedBy = next;
  };

  const update = () => {
    const rendered = field.rendered();
    if (rendered) {
      describe(rendered);
      return;
    }
    const found = field.find();
    if (!found) return;
    if (found !== control || found.id !== controlId) join(found);
    const state = field.store.get();

    const { id: _id, ...attributes } = controlAttrs(state, field.id, {
      id: controlId,
      describedBy: ownDescriptions(found).join(' '),
    });
    const { descriptions, errors } = references(state, field.id);
    describedBy = [...descriptions, ...errors];
    const ours = Object.entries(attributes).filter(
      ([attribute, value]) =>
        value === written[attribute] || value !== found.getAttribute(attribute),
    );
    written = Object.fromEntries(ours);
    applyAttrs(found, written, `field:${field.id}`);

    const named = found.getAttribute('name');
    // The hidden input of a slider sends its value; the thumb that is its control must not do so as well.
    const sends = found.matches('input:not([data-slot="slider-thumb-input"]), select, textarea');
    if (!sends || (named && named !== name)) return;
    name = state.name;
    if (name) found.setAttribute('name', name);
    else found.removeAttribute('name');
  };

  update();
  return { update, leave: field.store.subscribe(update) };
}
