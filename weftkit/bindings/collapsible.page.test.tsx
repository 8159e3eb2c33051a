/*
 * Mounts a collapsible in a real browser page and checks what layout, focus and the Web Animations
 * API report about it. A very long transition keeps an animation in flight until a test finishes
 * it by hand, so the states before, during and after it can be told apart. `panelOf` and
 * `heightOf` look the panel up again on each call, because it comes and goes with the open state.
 * Where an effect arrives later than the action, the test polls for it.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  Collapsible,
  CollapsiblePanel,
  CollapsibleTrigger,
} from '#weftkit/bindings/collapsible.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * At 100 s the transition can't end by itself within a test: what has settled was either finished
 * by hand or never animated. Both the starting and the ending style are 0 high, so opening runs
 * from 0 and closing runs back to 0.
 */
const slow = `
  .panel { height: var(--collapsible-panel-height); overflow: hidden; transition: height 100s }
  .panel[data-starting-style], .panel[data-ending-style] { height: 0 }`;

const panelOf = (container: Element) =>
  container.querySelector<HTMLElement>('[data-slot=collapsible-panel]');
/**
 * Gives undefined when there is no panel, so a missing panel can't pass for one of height 'auto'.
 */
const heightOf = (container: Element) =>
  panelOf(container)?.style.getPropertyValue('--collapsible-panel-height');

test('a panel opens to the size of its content, and leaves when it has closed', async () => {
  const settled: boolean[] = [];
  const { container } = mount(
    <>
      <style>{slow}</style>
      <Collapsible onOpenChangeComplete={(open) => settled.push(open)}>
        <CollapsibleTrigger>More</CollapsibleTrigger>
        <CollapsiblePanel className="panel">
          <button type="button" style={{ display: 'block', height: 40, margin: 0 }}>
            Inside
          </button>
        </CollapsiblePanel>
      </Collapsible>
    </>,
  );
  const trigger = find(container, 'button');
  expect([await heard(trigger), panelOf(container)]).toMatchObject([{ expanded: false }, null]);

  await press(trigger);
  const panel = find(container, '.panel');
  // The 40px are the button's height; `display: block` and the zero margin keep line spacing and
  // margins from adding to it. The one animation is the height transition.
  await expect.poll(() => [heightOf(container), panel.getAnimations().length]).toEqual(['40px', 1]);
  expect(trigger.getAttribute('aria-controls')).toBe(panel.id);
  expect(settled).toEqual([]);
  // Finishing jumps to the end of the transition. The fixed 40px then give way to 'auto', so an
  // open panel can follow content that grows later.
  for (const animation of panel.getAnimations()) animation.finish();
  await expect.poll(() => [heightOf(container), settled]).toEqual(['auto', [true]]);

  // The focus starts inside the panel, and `click()` doesn't move it as a real press might. If the
  // trigger has it afterwards, the component put it there.
  find(panel, 'button').focus();
  trigger.click();
  await expect.poll(() => panel.getAnimations().length).toBe(1);
  // While it closes, the panel is still in the document and has a height in pixels again, since
  // CSS by default has no transition from 'auto' to 0.
  expect([focused(), panel.isConnected, heightOf(container)]).toEqual([trigger, true, '40px']);
  for (const animation of panel.getAnimations()) animation.finish();
  await expect.poll(() => [panelOf(container), settled]).toEqual([null, [true, false]]);
});

function Found({ asked }: { asked: unknown[] }) {
  const [open, setOpen] = useState(false);
  return (
    <Collapsible
      open={open}
      onOpenChange={(next, { reason }) => {
        // Both callbacks write into one array, which makes their order testable: the reason for
        // the request first, then 'settled'.
        asked.push(reason);
        setOpen(next);
      }}
      onOpenChangeComplete={() => asked.push('settled')}
    >
      <CollapsibleTrigger>More</CollapsibleTrigger>
      <CollapsiblePanel className="panel" hiddenUntilFound>
        <p id="found">What you look for</p>
      </CollapsiblePanel>
    </Collapsible>
  );
}

test('what the browser finds in a closed panel comes into view at once', async () => {
  // However late the owner of a busy page answers.
  vi.useFakeTimers({ toFake: ['performance'] });
  // Registered as a hook, so the real timers come back even when an assertion fails.
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const asked: unknown[] = [];
  const { container } = mount(
    <>
      <style>{slow}</style>
      <Found asked={asked} />
      <a href="#found">Search</a>
    </>,
  );
  const text = find(container, '#found');
  expect(panelOf(container)?.getAttribute('hidden')).toBe('until-found');
  expect(text.checkVisibility()).toBe(false);
  // Following a fragment link makes the browser reveal `hidden="until-found"` content, with the
  // same `beforematch` event as its search. That is why the reason is 'find-in-page' here.
  find(container, 'a').click();
  await expect.poll(() => asked).toEqual(['find-in-page', 'settled']);

  expect([text.checkVisibility(), heightOf(container)]).toEqual([true, 'auto']);
  // With a 100 s transition in the styles, an empty list shows that the opening skipped the
  // animation instead of finishing early.
  expect(panelOf(container)?.getAnimations()).toEqual([]);
});

test('a panel that is there from the start just shows', async () => {
  const settled: boolean[] = [];
  const { container } = mount(
    <>
      <style>{slow}</style>
      <Collapsible defaultOpen onOpenChangeComplete={(open) => settled.push(open)}>
        <CollapsiblePanel className="panel">Text</CollapsiblePanel>
      </Collapsible>
    </>,
  );
  await expect.poll(() => heightOf(container)).toBe('auto');
  // Nothing changed, so there is no starting style to animate from and no completion to report.
  expect([panelOf(container)?.dataset.startingStyle, settled]).toEqual([undefined, []]);
});

test('the focus goes to the trigger when the owner closes the panel around it', async () => {
  const page = (open: boolean) => (
    <Collapsible open={open}>
      <CollapsibleTrigger>More</CollapsibleTrigger>
      <CollapsiblePanel>
        <input />
      </CollapsiblePanel>
    </Collapsible>
  );
  const { container, update } = mount(page(true));
  find(container, 'input').focus();
  update(page(false));
  // The focused input leaves the document with its panel. Without help the focus would fall back
  // to the body.
  await expect.poll(() => panelOf(container)).toBeNull();
  expect(focused()).toBe(find(container, 'button'));
});

test('any element opens a panel, unless it is out of use', async () => {
  const page = (disabled: boolean) => (
    <Collapsible disabled={disabled}>
      <CollapsibleTrigger render={<div />}>More</CollapsibleTrigger>
      <CollapsiblePanel keepMounted>Text</CollapsiblePanel>
    </Collapsible>
  );
  const { container, update } = mount(page(false));
  const trigger = find(container, '[data-slot=collapsible-trigger]');
  // `keepMounted` leaves the panel in the document when closed, so this has to ask for visibility,
  // not presence.
  const isOpen = () => panelOf(container)?.checkVisibility();
  expect([trigger.role, trigger.tabIndex, isOpen()]).toEqual(['button', 0, false]);
  trigger.focus();
  await pressKeys('Enter');
  await expect.poll(isOpen).toBe(true);
  await pressKeys('Space');
  await expect.poll(isOpen).toBe(false);

  update(page(true));
  await press(trigger);
  expect([await heard(trigger), isOpen()]).toMatchObject([{ disabled: true }, false]);
});
