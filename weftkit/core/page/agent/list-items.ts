/** The items of a list, also of one that has them only while it's open. */
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import type { AgentItem } from '#weftkit/core/page/agent/agent-types.ts';
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { frameTurn } from '#weftkit/core/page/agent/frames.ts';
import {
  dataOf,
  disabledItems,
  itemElement,
  renderedItems,
} from '#weftkit/core/page/agent/items.ts';
import { opens, operationOf } from '#weftkit/core/page/agent/operations.ts';
import { bound, type SeenPart } from '#weftkit/core/page/observe/registry.ts';

/** What a list showed while it was open. */
export type Seen = {
  readonly items: readonly AgentItem[];
  readonly disabled: ReadonlySet<string>;
  readonly parts: readonly SeenPart[];
};

type Opening = {
  /** Fails where the list mustn't be opened. */
  approve(): Promise<unknown>;
  saw(seen: Seen): void;
  /** The items that are to be in sight. */
  readonly chosen: readonly string[];
};

const DATA_FRAMES = 4;
const FRAMES = 60;

export const itemsOf = ({ entry, instance, parts }: Found) =>
  dataOf(entry, instance) ?? renderedItems(parts);

/** Opens the list where it has to, and closes it again. */
export async function listItems(list: Found, opening: Opening): Promise<readonly AgentItem[]> {
  const { entry, instance } = list;
  const data = dataOf(entry, instance);
  const items = data ?? renderedItems(list.parts);
  const isUnseen = (key: string) =>
    (data?.some(({ value }) => value === key) ?? false) &&
    !itemElement(instance, bound(instance), key);
  const isClosed = instance.get().open === false;
  if (items.length && !opening.chosen.some(isUnseen)) return items;
  if (entry.definition.agent?.items || !opens(entry, instance) || !isClosed) return items;

  await opening.approve();
  setOpen(list, true);
  try {
    for (let frame = data ? DATA_FRAMES : FRAMES; frame > 0; frame--) {
      await frameTurn();
      if (renderedItems(bound(instance)).length && !opening.chosen.some(isUnseen)) break;
    }
    const parts = bound(instance);
    const shown = renderedItems(parts);
    if (shown.length) {
      opening.saw({
        items: shown,
        disabled: disabledItems(entry, instance, parts),
        // A part forgets its element once that has gone.
        parts: parts.map(({ slot, key, props, el }) => ({ slot, key, props, el })),
      });
    }
    return data ?? shown;
  } finally {
    setOpen(list, false);
    await frameTurn();
  }
}

export function setOpen({ instance }: Found, open: boolean) {
  withSource('agent', () => operationOf(instance, 'setOpen')?.(open));
}
