/*
 * Checks what can be learnt from a tree of elements that is never rendered: the labels of items by
 * their keys, and whether a component occurs in it. Both tests share one tree with nested lists,
 * hidden text and components.
 */
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { hasChild, learnChildLabels, leaveOutOfLabels } from '#weftkit/bindings/child-tree.ts';

const Item = ({ children }: { value: string; label?: string; children?: ReactNode }) => children;
const Check = () => '✓';
const Hint = leaveOutOfLabels(({ children }: { children: ReactNode }) => children);

const children = (
  <section>
    {'Pick one'}
    {[1, 2].map((value) => (
      <Item key={value} value={String(value)}>
        Number{' '}
        <b>
          {value} <Hint>often</Hint>
        </b>
        <Check />
        <i aria-hidden>!</i>
      </Item>
    ))}
    <Item value="none" label="Nothing">
      —
    </Item>
    <Item value="empty" />
  </section>
);

test('labels are learnt for the keys that are asked for', () => {
  const learnt: (readonly [unknown, string])[] = [];
  learnChildLabels(
    {
      keyOf: String,
      learnLabels: (find) => learnt.push(...find(new Set(['2', 'none', 'empty', 'gone']))),
    },
    children,
    new Set([Check]),
  );
  // The hint, the skipped check and the `aria-hidden` mark are left out of `Number 2`. `empty` has
  // no text and `gone` no item, so neither gets a label, and 1 wasn't asked for.
  expect(learnt).toEqual([
    ['2', 'Number 2'],
    ['none', 'Nothing'],
  ]);
});

test('a component is found however deep it is written', () => {
  expect(hasChild(children, Hint)).toBe(true);
  expect(hasChild(children, Item)).toBe(true);
  expect(hasChild(children, 'em')).toBe(false);
});
