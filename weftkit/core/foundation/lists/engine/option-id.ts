import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';

// No value's key begins so: these rows belong to the list itself.
const BUILT_IN = '\0';

/** The row that chooses everything. */
export const SELECT_ALL = `${BUILT_IN}select-all`;

export const isSelectAll = (key: string) => key.startsWith(SELECT_ALL);

/** The id of an option's element, which a field names as its active descendant. */
export function optionId(id: string, key: string): string {
  return key.startsWith(BUILT_IN)
    ? `${id}-${key.slice(BUILT_IN.length).replace(/[^\w-]/g, '-')}`
    : `${id}-option-${idPart(key)}`;
}
