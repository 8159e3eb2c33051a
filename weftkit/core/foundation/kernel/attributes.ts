/** What a part's element carries, worked out from the state. */
import { aliasReferences, noteNamed } from '#weftkit/core/foundation/kernel/author-ids.ts';
import { type KernelPart, type Props, viewOf } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes, PartView } from '#weftkit/core/foundation/kernel/slot.ts';

type State = Record<string, unknown>;

/** What an author gives of these is theirs: the kit only fills them where they're missing. */
const AUTHOR_OWNED = new Set([
  'aria-label',
  'aria-labelledby',
  'aria-description',
  'title',
  'autocomplete',
  'autocapitalize',
  'autocorrect',
  'spellcheck',
  'inputmode',
  'enterkeyhint',
]);

export const isAuthorOwned = (name: string) => AUTHOR_OWNED.has(name);

export function attrs(
  part: KernelPart,
  props?: Props,
  state: State = part.store.get(),
): Attributes {
  const { role, attrs: read } = part.definition;
  const { name } = part.owner;
  const view = viewOf(part, props);
  const own = read?.(state, view) ?? {};
  noteNamed(part.definition, own);
  const attributes: Record<string, string | undefined> = {
    'data-slot': part.slot === 'root' ? name : `${name}-${part.slot}`,
    ...own,
  };
  if (role) attributes.role = typeof role === 'function' ? role(state, view) : role;
  return aliasReferences(part.owner, attributes);
}

/** What whoever renders the part gets to see. */
export function partState(part: PartView, props?: Props, state?: State): State {
  const known = part as KernelPart;
  return { ...known.definition.state?.(state ?? known.store.get(), viewOf(known, props)) };
}

export function present(part: KernelPart, props?: Props, state: State = part.store.get()) {
  return part.definition.present?.(state, viewOf(part, props)) ?? true;
}

export function liveAttrs(part: KernelPart, props?: Props): Attributes {
  const read = part.definition.live;
  return read ? aliasReferences(part.owner, read(part.store.get(), viewOf(part, props))) : {};
}

/** The value of an attribute that only has to be there. */
export const flag = (on: boolean | undefined) => (on ? '' : undefined);

export const openAttrs = (open: boolean): Attributes =>
  open ? { 'data-open': '' } : { 'data-closed': '' };

export const checkedAttrs = (checked: boolean | 'indeterminate'): Attributes => ({
  'data-checked': checked === true ? '' : undefined,
  'data-unchecked': checked === false ? '' : undefined,
  'data-indeterminate': checked === 'indeterminate' ? '' : undefined,
});

/** A value as it may stand in an id, where blanks would end it. */
export const idPart = (value: string) => value.replace(/[\s%]/g, encodeURIComponent);

/** Whether a list of ids holds only ids that the kit made. */
export const madeLabel = (ids: string) => ids.split(' ').every((id) => id.startsWith('weftkit-'));
