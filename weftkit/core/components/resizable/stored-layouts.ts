/** Layouts that last from one visit to the next. A page without storage does without them. */
import type { Layout } from '#weftkit/core/components/resizable/panel-layout.ts';
import { isRecord } from '#weftkit/core/foundation/kernel/equality.ts';

export type LayoutStorage = Pick<Storage, 'getItem' | 'setItem'>;

const keyOf = (saveId: string) => `weftkit-resizable:${saveId}`;

export function loadLayout(
  saveId: string,
  ids: readonly string[],
  storage?: LayoutStorage,
): Layout | undefined {
  const layout = read(saveId, storage)[ids.join()];
  const isLayout =
    Array.isArray(layout) && layout.length === ids.length && layout.every(Number.isFinite);
  return isLayout ? layout : undefined;
}

export function saveLayout(
  saveId: string,
  ids: readonly string[],
  layout: Layout,
  storage?: LayoutStorage,
) {
  const rounded = layout.map((size) => Math.round(size * 1000) / 1000);
  try {
    const all = JSON.stringify({ ...read(saveId, storage), [ids.join()]: rounded });
    (storage ?? localStorage).setItem(keyOf(saveId), all);
  } catch {
    // Full, or forbidden: the layout holds until the page goes.
  }
}

/** By the panels that each layout is for. */
function read(saveId: string, storage?: LayoutStorage): Record<string, unknown> {
  try {
    const all: unknown = JSON.parse((storage ?? localStorage).getItem(keyOf(saveId)) ?? '{}');
    return isRecord(all) ? all : {};
  } catch {
    return {};
  }
}
