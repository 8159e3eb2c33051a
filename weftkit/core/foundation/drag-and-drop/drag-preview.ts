/** A copy of an element that hangs on the pointer, above everything else. */
import type { Point } from '#weftkit/core/foundation/platform/box.ts';

const SIDES = ['top', 'right', 'bottom', 'left'];

/** What it would inherit, or get from rules that hold only where the element stands. */
const LOOKS = [
  'color',
  'font-family',
  'font-size',
  'font-style',
  'font-weight',
  'letter-spacing',
  'line-height',
  'text-align',
  'text-transform',
  'direction',
  'background-color',
  ...SIDES.flatMap((side) => [
    `padding-${side}`,
    `border-${side}-width`,
    `border-${side}-style`,
    `border-${side}-color`,
  ]),
  'border-top-left-radius',
  'border-top-right-radius',
  'border-bottom-left-radius',
  'border-bottom-right-radius',
];

/** `without` names attributes that tell of the element's own state. */
export function bindDragPreview(
  element: HTMLElement,
  press: Point,
  { without = [] }: { readonly without?: readonly string[] } = {},
) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const copy = element.cloneNode(true) as HTMLElement;
  for (const one of [copy, ...copy.querySelectorAll('*')]) {
    one.removeAttribute('id');
    // It would join the group, and take its choice over.
    if (one.matches('input[type=radio], details')) one.removeAttribute('name');
  }
  for (const name of ['tabindex', ...without]) copy.removeAttribute(name);
  copy.ariaHidden = 'true';
  copy.inert = true;
  copy.dataset.dragPreview = '';

  const own = getComputedStyle(element);
  for (const look of LOOKS) copy.style.setProperty(look, own.getPropertyValue(look));
  Object.assign(copy.style, {
    position: 'fixed',
    inset: 'auto',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    margin: '0',
    boxSizing: 'border-box',
    overflow: 'visible',
    pointerEvents: 'none',
    zIndex: '2147483647',
    translate: 'none',
    // On a layer of its own, it moves without being painted again.
    willChange: 'translate',
  });
  element.ownerDocument.body.append(copy);
  try {
    copy.popover = 'manual';
    copy.showPopover();
  } catch {
    // Without a top layer, its index lifts it as far as it goes.
  }

  return {
    element: copy,
    move({ x, y }: Point) {
      copy.style.translate = `${x - press.x}px ${y - press.y}px`;
    },
    remove: () => copy.remove(),
  };
}
