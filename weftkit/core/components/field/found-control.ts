/*
 * Keeps a plain control found under a root in step with the field's store. The first update runs
 * at once, later ones on each store change and on changes of children, ids or `aria-describedby`
 * below the root. An update joins the control if it is new or its id has changed, then writes the
 * attributes that fit the state. What was written last time is remembered, so that the author's
 * own values can be told from the field's. The returned function stops both sources of updates.
 */
import {
  controlAttrs,
  type FieldState,
  references,
} from '#weftkit/core/components/field/field-attrs.ts';
import { fieldControlId } from '#weftkit/core/foundation/forms/labels.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { applyAttrs } from '#weftkit/core/foundation/kernel/write-attributes.ts';

/**
 * Joins a control that merely stands in the field, such as a plain `input`: the field writes onto it
 * what a control of the kit is rendered with. What its author wrote there stays.
 */
export function bindFoundControl(
  root: HTMLElement,
  field: {
    readonly id: string;
    readonly store: PrimitiveStore<FieldState>;
    /** The control, unless it was rendered as the field's own. */
    find(): HTMLElement | undefined;
    adopt(control: HTMLElement): void;
  },
) {
  let control: HTMLElement | undefined;
  let controlId = '';
  let written: Attributes = {};
  let describedBy: readonly string[] = [];
  let name: string | undefined;

  const join = (found: HTMLElement) => {
    // The memory of written values belongs to one element, so another control starts with none.
    if (found !== control) {
      written = {};
      describedBy = [];
      name = undefined;
    }
    control = found;
    found.id ||= fieldControlId(field.id);
    controlId = found.id;
    // Comes last: should adopting change the store, the nested update finds control and id already
    // recorded and doesn't join again.
    field.adopt(found);
  };

  const update = () => {
    const found = field.find();
    if (!found) return;
    if (found !== control || found.id !== controlId) join(found);
    const state = field.store.get();

    const described = found.getAttribute('aria-describedby')?.split(/\s+/) ?? [];
    // Drops the ids written last time, so a gone error doesn't linger as if the author had put it
    // there.
    const own = described.filter((id) => !describedBy.includes(id)).join(' ');
    const { id: _id, ...attributes } = controlAttrs(state, field.id, {
      id: controlId,
      describedBy: own,
    });
    const { descriptions, errors } = references(state, field.id);
    describedBy = [...descriptions, ...errors];
    // A value the author had already set alike is not counted as the field's; one written before
    // still is, though it now matches.
    const ours = Object.entries(attributes).filter(
      ([attribute, value]) =>
        value === written[attribute] || value !== found.getAttribute(attribute),
    );
    written = Object.fromEntries(ours);
    applyAttrs(found, written, `field:${field.id}`);

    const named = found.getAttribute('name');
    // A name that differs from the one last written is the author's and stays.
    if (!found.matches('input, select, textarea') || (named && named !== name)) return;
    name = state.name;
    if (name) found.setAttribute('name', name);
    else found.removeAttribute('name');
  };

  const changes = new MutationObserver(update);
  changes.observe(root, {
    subtree: true,
    childList: true,
    attributeFilter: ['id', 'aria-describedby'],
  });
  const leave = field.store.subscribe(update);
  update();
  return () => {
    leave();
    changes.disconnect();
  };
}
