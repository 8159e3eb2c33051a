/** Whoever opened a channel to write there finds the caret in its composer once that is drawn. */
import { flushSync } from 'react-dom';
import type { Release } from '#common/releases.ts';
import { announceFocus, isFocusComing } from '#src/workspace/coming-focus.ts';
import { COMPOSER, typeAhead, writeInto } from '#src/workspace/type-ahead.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { activeElement, hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';

/** A slow line or machine takes its time to bring a channel. */
const WAIT_MS = 20_000;

/** A forum has a button instead. */
const FIELD = `:is(${COMPOSER}, [data-slot="forum"] button:enabled)`;

/** These keep the focus until they close. A mere card closes as soon as it goes elsewhere. */
const MODAL = ':is(dialog[open], [aria-modal="true"]):not([data-closed])';

let stopLast = () => {};

/**
 * @param paneId a channel or a thread; without it, the channel that is open
 * @param ifLost for somebody whose last place has gone: whatever has the focus by then keeps it, and so
 *   does whatever it is on its way to
 * @returns ends the wait for it
 */
export function focusComposer(paneId?: string, { ifLost = false } = {}): Release {
  if (ifLost && isFocusComing()) return () => {};
  const pane = paneId === undefined ? 'main' : `[data-channel="${CSS.escape(paneId)}"]`;
  const field = `${pane} ${FIELD}`;
  const comesLate = paneId !== undefined && !ifLost && !document.querySelector(field);
  const typed = comesLate ? typeAhead() : undefined;
  return focusOnceDrawn(field, {
    isElsewhere: () => ifLost && !hasNoFocus(),
    onEnd: () => typed && writeInto(paneId ?? '', typed()),
  });
}

/** For a letter typed where it means nothing: it comes into the composer of what is open. */
export function typeInComposer() {
  const field = document.querySelector<HTMLElement>(`main ${COMPOSER}`);
  if (field) return enter(field);
  // There is none in a forum, nor for whom others silenced. The next space would press what has the focus.
  const pressed = activeElement();
  if (pressed instanceof HTMLElement) pressed.blur();
}

/**
 * For somebody whose channel or thread others took away: they are led to another one, and what they are
 * still typing mustn't go there.
 */
export const focusMessages = () => focusInstead('main [role="log"]');

/** For somebody who answers a call: it shows in place of where they were. */
export const focusCall = () => focusInstead('main [data-slot="call-surface"]');

function focusInstead(selector: string) {
  const had = activeElement();
  // A dialog that closes with the channel leads to whatever stands next, where nobody wants to go on.
  const isLeft = () => !had?.isConnected || !!had.closest('[data-closed]');
  focusOnceDrawn(selector, { isElsewhere: () => !hasNoFocus() && !isLeft(), goTo: leadTo });
}

/** Where somebody was led, until they press something there or leave it. */
let ledTo: HTMLElement | undefined;

/** Whether somebody is there by themselves, and isn't still typing what was meant for another place. */
export const isOwnPlace = (place: Element) => place !== ledTo;

function leadTo(field: HTMLElement) {
  enter(field);
  ledTo = field;
  const release = joinReleases(
    (['blur', 'pointerdown'] as const).map((name) =>
      on(field, name, () => {
        release();
        if (ledTo === field) ledTo = undefined;
      }),
    ),
  );
}

type Search = {
  /** Whether the person has something better to do by then. */
  isElsewhere: () => boolean;
  goTo?: (field: HTMLElement) => void;
  /** Called before the focus comes, or once nobody waits for it any more. */
  onEnd?: () => void;
};

function focusOnceDrawn(selector: string, { isElsewhere, goTo = enter, onEnd }: Search): Release {
  const until = performance.now() + WAIT_MS;
  function look() {
    const field = document.querySelector<HTMLElement>(selector);
    const waits = document.querySelector(MODAL);
    if (!waits && isElsewhere()) return stop();
    if (!field || waits) {
      if (performance.now() < until) frame = requestAnimationFrame(look);
      else stop();
      return;
    }
    // What is written there has to stand before the caret.
    flushSync(stop);
    goTo(field);
  }
  // The place changes first, and a dialog that closes gives its focus back.
  let frame = requestAnimationFrame(look);
  // Whoever presses something else meanwhile stays there.
  const release = on(document, 'pointerdown', () => stop(), { capture: true });
  const arrived = announceFocus();
  const stop = () => {
    arrived();
    cancelAnimationFrame(frame);
    release();
    onEnd?.();
  };
  stopLast();
  stopLast = stop;
  return stop;
}

function enter(field: HTMLElement) {
  field.focus();
  if (!field.isContentEditable) return;
  getSelection()?.selectAllChildren(field);
  getSelection()?.collapseToEnd();
}
