/*
 * Pastes a picture file together with different HTML, and checks whether `takeFiles` attaches it
 * and holds back the browser's own paste.
 */
import { expect, test } from 'vitest';
import { takeFiles } from '#src/chat/composer/input-props.ts';

/**
 * The alternative text is an attribute and no text content, so this counts as having no words.
 */
const PICTURE = '<meta charset="utf-8"><img src="https://a.test/boat.png" alt="A boat">';
/**
 * The style stands in the head, outside the body that is searched; `Oak` is the word found.
 */
const CELLS =
  '<html><head><style>td { color: red }</style></head><table><tr><td>Oak</td></tr></table>';

test.each([
  { copied: 'a file', html: '', text: '', attached: 1 },
  { copied: 'a picture', html: PICTURE, text: 'https://a.test/boat.png', attached: 1 },
  { copied: 'cells of a spreadsheet', html: CELLS, text: 'Oak', attached: 0 },
])('of $copied, $attached are attached', ({ html, text, attached }) => {
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(['x'], 'image.png', { type: 'image/png' }));
  clipboardData.setData('text/html', html);
  clipboardData.setData('text/plain', text);
  // Unless the event is cancelable, `defaultPrevented` would stay false even after
  // `preventDefault`.
  const event = new ClipboardEvent('paste', { clipboardData, cancelable: true });
  let files: File[] = [];
  takeFiles(event as never, (taken) => {
    files = taken;
  });
  expect(files).toHaveLength(attached);
  expect(event.defaultPrevented).toBe(attached > 0);
});
