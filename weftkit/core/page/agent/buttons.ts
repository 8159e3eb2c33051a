/** What of a component shows, and what of it can be pressed. */
import { isDisabledElement } from '#weftkit/core/foundation/forms/disabled.ts';
import { partState } from '#weftkit/core/foundation/kernel/attributes.ts';
import { isOffLimits, offLimits, textOf } from '#weftkit/core/page/agent/guard.ts';
import { nameOf } from '#weftkit/core/page/observe/labels.ts';
import type { BoundPart } from '#weftkit/core/page/observe/registry.ts';

type Parts = readonly BoundPart[];
type State = Readonly<Record<string, unknown>>;

const BUTTON = 'button, [role=button], [role^=menuitem]';

const isVisible = (element: Element) =>
  element.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true });

/** Whether people see it, and it isn't on its way out. A part may have lost it since the look at the page. */
export const isShown = (element: Element | undefined) =>
  element !== undefined &&
  isVisible(element) &&
  !element.closest('[aria-hidden=true], [data-ending-style]');

/** What a press of that name would mean. */
export function textOrName(element: Element): string {
  const text = textOf(element);
  if (text || element.querySelector(offLimits())) return text;
  return nameOf(element);
}

/** Every button inside of a component, its toasts' included. */
export function buttonsOf(parts: Parts): HTMLElement[] {
  const found = new Set<HTMLElement>(toastButtons(parts).map(({ el }) => el));
  for (const { el } of parts) {
    for (const button of el.querySelectorAll<HTMLElement>(BUTTON)) found.add(button);
  }
  return [...found].filter(
    (button) => isVisible(button) && !button.closest('[inert]') && !isOffLimits([button]),
  );
}

export const toastButtons = (parts: Parts) =>
  parts.filter(({ slot, props }) => (slot === 'action' || slot === 'close') && props.toast);

/** The part that stands for the whole component. */
export const rootOf = (parts: Parts) =>
  parts.find(({ slot, key }) => !key && (slot === 'root' || slot === 'group' || slot === 'set'));

/** The component itself, where that is a button or a link: also one that has a menu of its own. */
export function ownButton(parts: Parts): HTMLElement | undefined {
  const root =
    parts.find(({ slot, key }) => slot === 'root' && !key)?.el ??
    parts.find(({ slot }) => slot === 'context-trigger')?.el;
  return root?.matches('button, [role=button], a[href]') ? root : undefined;
}

/** The buttons that open it, where there are several. */
export function triggersOf(parts: Parts): HTMLElement[] {
  const triggers = parts.filter(({ slot, el }) => slot === 'trigger' && isShown(el));
  return triggers.length > 1 ? triggers.map(({ el }) => el) : [];
}

export function soleTrigger(parts: Parts): HTMLElement | undefined {
  const triggers = parts.filter(({ slot }) => slot === 'trigger');
  return triggers.length === 1 ? triggers[0]?.el : undefined;
}

export function isComponentDisabled(state: State, parts: Parts): boolean {
  if (state.disabled === true || state.formDisabled === true || state.readOnly === true)
    return true;
  const root = rootOf(parts);
  const rootState: State = root ? partState(root) : {};
  if (rootState.disabled === true || rootState.readOnly === true) return true;
  const shown = parts.filter(({ el }) => isShown(el));
  if (shown.length && shown.every(({ el }) => el.closest('[inert]'))) return true;
  const own = ownButton(parts);
  if (own && isDisabledElement(own)) return true;
  if (root?.slot === 'root' && root.el.matches(':disabled')) return true;
  const fields = parts.filter(({ el }) => el.matches('input, textarea, select'));
  return fields.length > 0 && fields.every(({ el }) => el.matches(':disabled'));
}
