/** Where the caret of a text field shows, which the platform tells only for text outside of fields. */
import type { CaretRect } from '#weftkit/core/foundation/text/editor-adapter.ts';

export type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Some web views give ranges of a field's text. */
type ValueRanges = {
  createValueRange?(start: number, end: number): { getBoundingClientRect(): DOMRect };
};

/** Everything that decides where a letter lands. */
const MIRRORED = [
  'direction',
  'boxSizing',
  'borderTopWidth',
  'borderRightWidth',
  'borderBottomWidth',
  'borderLeftWidth',
  'paddingTop',
  'paddingRight',
  'paddingBottom',
  'paddingLeft',
  'fontStyle',
  'fontVariant',
  'fontWeight',
  'fontStretch',
  'fontSize',
  'fontSizeAdjust',
  'lineHeight',
  'fontFamily',
  'fontFeatureSettings',
  'textAlign',
  'textTransform',
  'textIndent',
  'letterSpacing',
  'wordSpacing',
  'tabSize',
  'wordBreak',
  'overflowWrap',
] as const;

/** Gives the function that tells where the caret shows at an offset; nothing outside the page. */
export function createCaretRects(field: TextField) {
  let measured: (ReturnType<typeof measureInMirror> & { key: string }) | undefined;

  return (offset: number): CaretRect | undefined => {
    if (!field.isConnected) return undefined;
    const native = nativeRect(field, offset);
    if (native) return native;
    const key = `${offset} ${field.clientWidth} ${field.value}`;
    if (measured?.key !== key) measured = { key, ...measureInMirror(field, offset) };
    const box = field.getBoundingClientRect();
    return {
      x: box.x + field.clientLeft + measured.x - field.scrollLeft,
      y: box.y + field.clientTop + measured.y - field.scrollTop,
      width: 0,
      height: measured.height,
    };
  };
}

export function nativeRect(field: TextField & ValueRanges, offset: number): CaretRect | undefined {
  try {
    const rect = field.createValueRange?.(offset, offset).getBoundingClientRect();
    if (!rect || !(rect.x || rect.y || rect.width || rect.height)) return undefined;
    return { x: rect.x, y: rect.y, width: 0, height: rect.height };
  } catch {
    // Some kinds of fields have no such ranges. Their text can still be measured.
    return undefined;
  }
}

/** Measures the caret in a hidden copy of the field; the place is told within the copy's borders. */
export function measureInMirror(field: TextField, offset: number) {
  const doc = field.ownerDocument;
  const styles = getComputedStyle(field);
  const within = (size: number, ...paddings: string[]) =>
    `${paddings.reduce((rest, padding) => rest - Number.parseFloat(padding), size)}px`;
  const isMultiline = field.localName === 'textarea';

  const mirror = doc.createElement('div');
  for (const name of MIRRORED) mirror.style[name] = styles[name];
  Object.assign(mirror.style, {
    position: 'absolute',
    visibility: 'hidden',
    top: '0',
    left: '-9999px',
    overflow: 'hidden',
    boxSizing: 'content-box',
    borderStyle: 'solid',
    whiteSpace: isMultiline ? 'pre-wrap' : 'pre',
    width: within(field.clientWidth, styles.paddingLeft, styles.paddingRight),
  });
  if (!isMultiline) {
    // A single line stands in the middle of its field.
    mirror.style.height = within(field.clientHeight, styles.paddingTop, styles.paddingBottom);
    mirror.style.alignContent = 'center';
  }
  const marker = doc.createElement('span');
  // Without a width, yet as high as the line.
  marker.textContent = '\u200B';
  mirror.append(field.value.slice(0, offset), marker, field.value.slice(offset));
  doc.body.append(mirror);
  const { offsetLeft: x, offsetTop: y, offsetHeight: height } = marker;
  mirror.remove();
  return { x, y, height };
}
