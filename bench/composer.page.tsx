/*
 * Types 100 letters into the middle of a long draft full of chips, first in the composer and then
 * in a bare editable element with the same markup and classes. The copy is taken before the first
 * letter, so both start from the same content, and it joins the page after the composer has left
 * it.
 */
import { useState } from 'react';
import type { Bench } from '#bench/figure.ts';
import { mount } from '#bench/mount.ts';
import { formatReference } from '#common/texts/references.ts';
import { ComposerEditor } from '#storybook/src/components/app/composer-editor/composer-editor.tsx';

const LETTERS = 100;
const CHIPS = 50;

/**
 * 294 characters and a line break, so the 50 pieces hold 14,750 characters besides their chips.
 */
const words = `${'The band saw is back, with new tyres on both wheels. '.repeat(6).slice(0, 294)}\n`;
const chip = (index: number) =>
  formatReference({ kind: 'person', id: `${index}`, label: `Person ${index}` });
const text = Array.from({ length: CHIPS }, (_, index) => words + chip(index)).join('');

function Composer() {
  const [draft, setDraft] = useState(text);
  return <ComposerEditor text={draft} onTextChange={setDraft} triggers={[]} onSubmit={() => {}} />;
}

/** The time that all but the slowest of 100 letters stay below, up to the layout that shows each. */
async function typeInto(field: HTMLElement) {
  field.focus();
  const middle = field.childNodes[field.childNodes.length >> 1];
  // The middle child may be a chip, and then the text after it takes the caret. That text needs at
  // least 20 characters, or collapse throws.
  const at = middle instanceof Text ? middle : middle?.nextSibling;
  if (at) document.getSelection()?.collapse(at, 20);
  const times: number[] = [];
  for (let letter = 0; letter < LETTERS; letter++) {
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    document.execCommand('insertText', false, 'a');
    // React renders in a microtask.
    await Promise.resolve();
    // Forces the layout, so that the time includes it.
    field.getBoundingClientRect();
    times.push(performance.now() - start);
  }
  // Index 95 of the sorted times, so at most four of the 100 letters took longer.
  return times.sort((a, b) => a - b)[Math.floor(LETTERS * 0.95)] ?? 0;
}

const bench: Bench = async () => {
  const { container, unmount } = mount(<Composer />);
  const field = container.querySelector<HTMLElement>('[role=textbox]');
  if (!field) throw new Error('The composer has no field');
  const plain = document.createElement('div');
  plain.innerHTML = field.innerHTML;
  plain.className = field.className;
  plain.style.whiteSpace = 'pre-wrap';
  plain.contentEditable = 'true';
  const ours = await typeInto(field);
  unmount();
  document.body.append(plain);
  const bare = await typeInto(plain);
  plain.remove();
  return [
    {
      name: `type a letter amid ${text.length} with ${CHIPS} chips, 95 of 100`,
      ours,
      bare,
      unit: 'ms',
    },
  ];
};

export default bench;
