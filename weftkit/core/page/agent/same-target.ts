/**
 * Whether a step's target is still what a person was asked about.
 *
 * They say yes to what they see: a row may be drawn anew for somebody else meanwhile, and a menu may have
 * opened again elsewhere, with the same elements and the same words.
 */
import { textOrName } from '#weftkit/core/page/agent/buttons.ts';
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { textOf } from '#weftkit/core/page/agent/guard.ts';
import { StepError } from '#weftkit/core/page/agent/lookup.ts';
import { nameOf, ROW } from '#weftkit/core/page/observe/labels.ts';
import { bound, entries, remember } from '#weftkit/core/page/observe/registry.ts';

/** As much of a row as tells whose it is. */
const TOLD = 80;
const AROUND = '[role=dialog], [role=alertdialog], [role=menu]';

export type Witness = {
  /** Fails once it's something else. */
  check(): void;
  end(): void;
};

/** Of a button, its own words count as well; what a field shows is its value. */
export function watchTarget(
  found: Found,
  element: Element | undefined,
  isPressed: boolean,
): Witness {
  const { entry, instance } = found;
  const seen = () => {
    remember(entry, bound(instance));
    const place = element?.closest(AROUND);
    const isAtPoint = found.parts.some(({ slot }) => slot === 'context-trigger');
    const { x, y } = (isAtPoint && place?.getBoundingClientRect()) || { x: 0, y: 0 };
    return JSON.stringify([
      entry.label,
      element && rowText(element),
      isPressed && element && textOrName(element),
      place && nameOf(place),
      [x, y].map(Math.round),
    ]);
  };
  const before = seen();
  let hasClosed = false;
  const releases = popupsAround(element).map((popup) =>
    popup.subscribe(() => {
      hasClosed ||= popup.get().open === false;
    }),
  );
  return {
    check() {
      if (!hasClosed && seen() === before) return;
      throw new StepError(
        `${entry.label ?? entry.component} (${entry.ref}) has changed since the person was asked, so nothing was done. Look again.`,
      );
    },
    end() {
      for (const release of releases) release();
    },
  };
}

function popupsAround(element: Element | undefined) {
  if (!element?.closest('[popover]')) return [];
  return [...entries.values()].flatMap(({ instance: held }) => {
    const instance = held.deref();
    const holds =
      instance?.get().open === true && bound(instance).some(({ el }) => el.contains(element));
    return instance && holds ? [instance] : [];
  });
}

/** Without the times, which go on by themselves. */
function rowText(element: Element) {
  const row = element.closest(ROW);
  return row && textOf(row, row.querySelectorAll('time')).slice(0, TOLD);
}
