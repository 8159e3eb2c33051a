/*
 * Mounts toolbars, drives them with keys and presses, and checks where the focus lands, which
 * element holds the tab stop and what the controls still do. The first tests cover the toolbar's
 * own parts and a plain edited text among them. The last one puts in `Star`, which joins through
 * `useToolbarScope` alone and so shows what a foreign component must do itself: claim the stop,
 * bind its element and pass its keys on.
 */
import { useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { Toolbar, ToolbarButton, ToolbarGroup, ToolbarInput } from '#weftkit/bindings/toolbar.tsx';
import { useToolbarScope } from '#weftkit/bindings/toolbar-context.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

test('a disabled button takes the focus, and nothing else', async () => {
  const onClick = vi.fn();
  const { container } = mount(
    <Toolbar>
      <ToolbarButton onClick={onClick}>Bold</ToolbarButton>
      <ToolbarGroup disabled>
        <ToolbarButton onClick={onClick}>Italic</ToolbarButton>
        <ToolbarButton focusableWhenDisabled={false}>Never</ToolbarButton>
      </ToolbarGroup>
      <ToolbarButton render={<span />} onClick={onClick}>
        Link
      </ToolbarButton>
    </Toolbar>,
  );
  // Link is drawn as a span, so the buttons are Bold, Italic and Never, and Bold is skipped.
  const [, italic, never] = container.querySelectorAll('button');
  if (!italic || !never) throw new Error('No buttons');
  // An element that is natively disabled can't take the focus, so Italic has to stay enabled for
  // the browser and be held back in another way.
  expect([italic.disabled, never.disabled]).toEqual([false, true]);
  await press(italic);
  expect(focused()).toBe(italic);
  await pressKeys('Enter', 'Space');
  expect(onClick).not.toHaveBeenCalled();

  // The arrow passes over Never, which can't be focused, and lands on Link.
  await pressKeys('ArrowRight');
  expect(focused()?.textContent).toBe('Link');
  await pressKeys('Enter', 'Space');
  // Enter and Space each count once on Link. A span makes no click of its own from them.
  expect(onClick).toHaveBeenCalledTimes(2);
});

test('a text field keeps the keys that its caret can use', async () => {
  const { container } = mount(
    <Toolbar>
      <ToolbarButton>Before</ToolbarButton>
      <ToolbarInput defaultValue="ab" />
      <ToolbarInput type="number" defaultValue="5" disabled />
    </Toolbar>,
  );
  const [text, number] = container.querySelectorAll('input');
  find(container, 'button').focus();
  await pressKeys('ArrowRight');
  // Coming from the front, the caret lands after both letters, at 2.
  expect([focused(), text?.selectionStart]).toEqual([text, 2]);
  // The caret goes from 2 to 1, 0, 2 and 0, all within the field.
  await pressKeys('ArrowLeft', 'Home', 'End', 'Home');
  expect([focused(), text?.selectionStart]).toEqual([text, 0]);
  // At 0 the caret has nowhere left to go, so the same key now leaves the field.
  await pressKeys('ArrowLeft');
  expect(focused()?.textContent).toBe('Before');

  // ArrowLeft wraps from the first control to the last. ArrowUp would make 6 of the 5 if the field
  // weren't read-only.
  await pressKeys('ArrowLeft', 'ArrowUp');
  expect([focused(), number?.readOnly, number?.disabled, number?.value]).toEqual([
    number,
    true,
    false,
    '5',
  ]);
  await pressKeys('ArrowLeft');
  // From behind, the caret comes in at the start.
  expect([focused(), text?.selectionStart]).toEqual([text, 0]);
});

test('an edited text in a toolbar keeps the arrow keys', async () => {
  const { container } = mount(
    <Toolbar>
      <ToolbarButton>Bold</ToolbarButton>
      <p contentEditable suppressContentEditableWarning>
        ac
      </p>
    </Toolbar>,
  );
  const text = find(container, 'p');
  text.focus();
  // End and ArrowLeft put the caret between the two letters, so the b lands there only if the
  // toolbar took neither key.
  await pressKeys('End', 'ArrowLeft', 'b');
  expect([focused(), text.textContent]).toEqual([text, 'abc']);
});

/** A component that is no part of the toolbar. */
function Star() {
  const scope = useToolbarScope()?.();
  if (!scope) throw new Error('No toolbar');
  const element = useRef<HTMLButtonElement>(null);
  // Kept in state so that `claim` and `bind` get the same object on each render, and the effect
  // below doesn't bind anew.
  const [member] = useState(() => ({ key: 'star', props: { disabled: () => false } }));
  // `claim` runs during render as the snapshot, and again after each notice, so Star renders anew
  // when its answer changes.
  const isStop = useSyncExternalStore(
    (listener) => scope.follow('star', listener),
    () => scope.claim(member),
  );
  // What `bind` returns is handed to React as the cleanup.
  useLayoutEffect(
    () => (element.current ? scope.bind(element.current, member) : undefined),
    [scope, member],
  );
  return (
    <button
      type="button"
      ref={element}
      tabIndex={isStop ? 0 : -1}
      onKeyDown={({ nativeEvent, currentTarget }) => scope.keydown(nativeEvent, currentTarget)}
    >
      Star
    </button>
  );
}

test('components of other kinds stand in the same order, and are part of the one tab stop', async () => {
  const { container } = mount(
    <Toolbar>
      <Star />
      <ToolbarButton>Bold</ToolbarButton>
    </Toolbar>,
  );
  const stops = () =>
    Array.from(container.querySelectorAll('[tabindex="0"]'), ({ textContent }) => textContent);
  expect(stops()).toEqual(['Star']);
  find(container, 'button').focus();
  await pressKeys('ArrowRight');
  expect([focused()?.textContent, stops()]).toEqual(['Bold', ['Bold']]);
  await pressKeys('Home');
  expect([focused()?.textContent, stops()]).toEqual(['Star', ['Star']]);
});
