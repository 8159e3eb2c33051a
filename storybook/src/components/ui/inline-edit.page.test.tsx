/*
 * Drives the inline edit with key and pointer gestures and checks, when an edit ends, where the
 * focus is and what was saved. Most tests mount through `show`, which sets an owner with its own
 * state beside a second button and hands out the owner's log. The input exists only during an
 * edit, so tests poll for it instead of reading it once.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { InlineEdit } from '#storybook/src/components/ui/inline-edit.tsx';
import { holdKey, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

/**
 * Takes every text but an empty one, and logs it with the reason, as in `news (enter-key)`.
 */
function Channel({ saved }: { saved: string[] }) {
  const [name, setName] = useState('general');
  return (
    <InlineEdit
      label="Channel name"
      value={name}
      onValueChange={(next, details) => {
        if (!next) {
          details.cancel();
          return;
        }
        saved.push(`${next} (${details.reason})`);
        setName(next);
      }}
    />
  );
}

function show() {
  const saved: string[] = [];
  const { container } = mount(
    <>
      <Channel saved={saved} />
      <button type="button" id="other">
        Other
      </button>
    </>,
  );
  const shown = find(container, 'button');
  // Asks anew at each call: an element kept from before would outlive its edit.
  const field = () => container.querySelector('input');
  return { container, shown, field, saved };
}

// In the `typing` row the key that begins the edit is also its first letter: `n` and `ews` make
// `news`. Rows without `saves` expect an empty log.
test.each([
  { name: 'Enter', begins: 'Enter', types: 'news', ends: 'Enter', saves: 'news (enter-key)' },
  { name: 'F2 and Tab', begins: 'F2', types: 'news', ends: 'Tab', saves: 'news (tab-key)' },
  { name: 'typing', begins: 'n', types: 'ews', ends: 'Enter', saves: 'news (enter-key)' },
  { name: 'a space', begins: 'Space', types: 'x', ends: 'Escape', saves: undefined },
  { name: 'no change', begins: 'Enter', types: 'general', ends: 'Enter', saves: undefined },
])('edits by $name, and gives the focus back', async ({ begins, types, ends, saves }) => {
  const { shown, field, saved } = show();
  shown.focus();
  await pressKeys(begins);
  await expect.poll(field).toBe(focused());
  await type(types);
  // Compares the whole value, so what is typed has to replace `general`, not follow it.
  expect(field()?.value).toBe(begins === 'n' ? 'news' : types);
  await pressKeys(ends);
  await expect.poll(focused).toBe(shown);
  expect([field(), saved]).toEqual([null, saves ? [saves] : []]);
  expect(shown.textContent).toBe(saves ? 'news' : 'general');
});

test('saves what was typed when it is left, and leaves the focus where it went', async () => {
  const { container, shown, field, saved } = show();
  await press(shown, { times: 2 });
  await expect.poll(field).toBe(focused());
  await type('news');
  await press(find(container, '#other'));
  expect(saved).toEqual(['news (focus-out)']);
  expect(focused()?.id).toBe('other');
});

test('stays open while its owner refuses the text', async () => {
  const { shown, field, saved } = show();
  shown.focus();
  await pressKeys('Enter', 'Delete', 'Enter');
  expect([field(), saved]).toEqual([focused(), []]);
  // Without this, the line above would also pass with no field and no focus, as null equals null.
  expect(field()).toBeTruthy();
});

test('a name that somebody else gives meanwhile stays, unless something was written', async () => {
  const saved: string[] = [];
  const named = (value: string) => (
    <InlineEdit label="Channel name" value={value} onValueChange={(next) => saved.push(next)} />
  );
  const { container, update } = mount(named('general'));
  const shown = find(container, 'button');
  // The first round writes nothing, so `news` stays and nothing is logged. The second writes `x`,
  // which is saved over it.
  for (const keys of [['Enter'], ['x', 'Enter']]) {
    update(named('general'));
    shown.focus();
    await pressKeys('Enter');
    update(named('news'));
    await pressKeys(...keys);
    await expect.poll(focused).toBe(shown);
  }
  expect(saved).toEqual(['x']);
});

test('a held key begins one edit, and ends none', async () => {
  const { shown, field } = show();
  shown.focus();
  const release = await holdKey('Enter', 5);
  await release();
  await expect.poll(field).toBe(focused());
});
