import { watchValue } from '#weftkit/core/foundation/forms/field-value.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';

/** Makes a text area as high as its text, until the release. */
export const fitContent = (field: HTMLTextAreaElement) =>
  CSS.supports('field-sizing', 'content')
    ? setStyle(field, 'field-sizing', 'content')
    : fitHeight(field);

/** The same for web views that can't do it by a style. */
export function fitHeight(field: HTMLTextAreaElement) {
  const resize = () => {
    // A field never scrolls less than it is high.
    field.style.height = 'auto';
    const borders = field.offsetHeight - field.clientHeight;
    field.style.height = `${field.scrollHeight + borders}px`;
  };
  let width: number | undefined;
  let frame = 0;
  const widths = new ResizeObserver(([entry]) => {
    if (entry?.contentRect.width === width) return;
    width = entry?.contentRect.width;
    cancelAnimationFrame(frame);
    // A new height now would call the observer again, which the browser reports as an error.
    frame = requestAnimationFrame(resize);
  });
  widths.observe(field);
  const leave = watchValue(field, resize);
  resize();
  return () => {
    cancelAnimationFrame(frame);
    widths.disconnect();
    leave();
    field.style.removeProperty('height');
  };
}
