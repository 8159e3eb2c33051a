import { ROW } from '#storybook/src/components/app/message-list/list-rows.ts';
import { OPEN, OPEN_CHANGES } from '#storybook/src/components/app/message-list/open-popups.ts';
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { StickToBottom } from '#weftkit/core/foundation/lists/stick-to-bottom.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/** Whoever has come to a button presses it within that time, or only rests there. */
const AIM_MS = 1_500;

const PRESSED = 'a[href], button, input, summary, [role=button], [role=toolbar]';

/**
 * Holds a log still for somebody who picks, selects, aims at or edits something in a row, which would
 * move away with each message that others write. Gives the end.
 */
export function holdStill(scroller: HTMLElement, log: StickToBottom) {
  let held: Element | undefined;
  let resume: (() => void) | undefined;
  let pressed: Element | undefined;
  let aimed: Element | undefined;
  let aiming: ReturnType<typeof setTimeout> | undefined;
  /** Where somebody has just pressed something: what that brings is to be seen, also at the end. */
  let answering: Element | undefined;
  /** The field in which somebody writes, and the last row when they began. */
  let edit: { readonly field: Element; readonly last: Element | undefined } | undefined;

  const lastRow = () => [...scroller.querySelectorAll(`[${ROW}]`)].at(-1);
  const rowOf = (element: Element | null | undefined) => {
    const row = element?.closest(`[${ROW}]`);
    return row && scroller.contains(row) ? row : undefined;
  };

  function busyRow() {
    // A window that loses the focus keeps its place.
    if (edit && edit.field !== activeElement()) edit = undefined;
    // Until something comes below it, the field grows upwards from the end.
    const edited = edit && edit.last !== lastRow() ? edit.field : undefined;
    return rowOf(scroller.querySelector(OPEN)) ?? rowOf(pressed) ?? rowOf(aimed) ?? rowOf(edited);
  }

  function look() {
    const row = busyRow();
    if (row !== held) {
      held = row;
      const end = resume;
      resume = row && log.pause(row);
      if (!row) end?.();
    }
    watch();
  }

  const changes = new MutationObserver(look);
  const watch = () =>
    changes.observe(scroller, {
      subtree: true,
      attributeFilter: OPEN_CHANGES,
      // The row may be deleted meanwhile. At other times rows come and go with each turn of the wheel.
      childList: !!held || !!edit,
    });
  watch();

  function rest() {
    clearTimeout(aiming);
    aimed = undefined;
    answering = undefined;
  }

  return joinReleases([
    on(scroller, 'pointerdown', ({ target }) => {
      pressed = rowOf(target as Element);
      look();
    }),
    // A scroll bar inside a row tells of no release, only of moves with nothing held.
    ...(['pointerup', 'pointercancel', 'pointermove'] as const).map((name) =>
      on(scroller.ownerDocument, name, ({ buttons }) => {
        if (!pressed || buttons) return;
        rest();
        answering = pressed;
        aiming = setTimeout(rest, AIM_MS);
        pressed = undefined;
        look();
      }),
    ),
    on(scroller, 'pointermove', ({ target }) => {
      if (!(target instanceof Element) || !target.closest(PRESSED)) return;
      if (answering?.contains(target)) return;
      rest();
      aimed = target;
      aiming = setTimeout(() => {
        rest();
        look();
      }, AIM_MS);
      look();
    }),
    on(scroller, 'focusin', ({ target }) => {
      const field = target as Element;
      if (!field.matches(EDITABLE) || edit?.field === field) return;
      edit = { field, last: lastRow() };
      watch();
    }),
    on(scroller, 'focusout', look),
    rest,
    () => {
      changes.disconnect();
      resume?.();
    },
  ]);
}
