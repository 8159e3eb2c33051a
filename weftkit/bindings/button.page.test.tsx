/*
 * Tests the button in a real browser, through real presses and keys as well as events made in
 * code. Work that a test ends by hand shows the pending state, its announcement and its errors;
 * other tests cover the source of a press, elements other than `button`, and disabling. The last
 * one removes the button while it is held and its work still runs.
 */
import { StrictMode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { Button } from '#weftkit/bindings/button.tsx';
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { hold, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements } from '#weftkit/testing/questions.ts';

/** Work that ends when the test says so. */
function createWork() {
  // Every `run` gives the same promise, so work that was rejected once fails at once when it is
  // run again.
  const work = Promise.withResolvers<void>();
  return { ...work, run: () => work.promise };
}

afterEach(() => {
  vi.useRealTimers();
});

test('a press whose work takes time shows as pending, and keeps what went wrong', async () => {
  const { run, reject } = createWork();
  const onClick = vi.fn(run);
  // In development, strict mode sets effects up, takes them down and sets them up again, so the
  // button has to survive that too.
  const { container } = mount(
    <StrictMode>
      <Button onClick={onClick}>
        {({ error }) => (error instanceof Error ? error.message : 'Save')}
      </Button>
    </StrictMode>,
  );
  const button = find(container, 'button');
  expect(button.outerHTML).toBe('<button data-slot="button" type="button">Save</button>');

  await press(button);
  expect(button.outerHTML).toContain('aria-disabled="true" aria-busy="true" data-pending=""');
  // A press while the work is pending is swallowed: the handler's count stays at one.
  await press(button);
  expect(onClick).toHaveBeenCalledTimes(1);

  reject(new Error('No room left'));
  await expect.poll(() => button.textContent).toBe('No room left');
  expect(button.ariaBusy).toBeNull();
  // Once the work has failed the button is free again, and the same press counts.
  await press(button);
  expect(onClick).toHaveBeenCalledTimes(2);
});

test('work that takes long is spoken of, once', async () => {
  const said = hearAnnouncements();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const short = createWork();
  const long = createWork();
  const { container } = mount([
    <Button key="short" onClick={short.run} pendingAnnouncement="Short" />,
    <Button key="long" onClick={long.run} pendingAnnouncement="Sending" />,
  ]);
  // Clicked in one go, so that both waits begin at the same faked moment.
  for (const button of container.querySelectorAll('button')) button.click();
  await vi.advanceTimersByTimeAsync(900);
  // The short work ends at 900 ms, before anything was said. The other goes on to 1200 ms and is
  // announced within that time, so only "Sending" is heard.
  short.resolve();
  await vi.advanceTimersByTimeAsync(300);
  expect(said).toEqual(['Sending']);
});

test('a press tells its event and its source, and may keep a form from going', async () => {
  const seen: unknown[] = [];
  const { container } = mount(
    <form
      onSubmit={(event) => {
        event.preventDefault();
        seen.push('submit');
      }}
    >
      <Button
        type="submit"
        onClick={(event, { reason, source }) => {
          seen.push([event.currentTarget.type, reason, source]);
          // Keeps only the mouse's press from submitting. So 'submit' appears once in the list,
          // after the entry for the keyboard.
          if (source === 'mouse') event.preventDefault();
        }}
      >
        Send
      </Button>
    </form>,
  );
  await press(find(container, 'button'));
  await pressKeys('Enter');
  expect(seen).toEqual([['submit', 'action', 'mouse'], ['submit', 'action', 'keyboard'], 'submit']);
});

test('any element acts as a button', async () => {
  const sources: string[] = [];
  const { container } = mount(
    <Button render={<span />} onClick={(_, { source }) => sources.push(source)}>
      Save
    </Button>,
  );
  const button = find(container, 'span');
  const { role, tabIndex } = button;
  // A span gets the role and a place in the tab order, but no `type`, which means something only
  // on a real button.
  expect([role, tabIndex, button.hasAttribute('type')]).toEqual(['button', 0, false]);
  button.focus();
  await pressKeys('Enter', 'Space');
  await press(button);
  const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
  // The same key pressed by hand would count as 'keyboard'; an event sent within `withSource`
  // carries the source named there.
  withSource('agent', () => button.dispatchEvent(key));
  expect(sources).toEqual(['keyboard', 'keyboard', 'mouse', 'agent']);
});

test.each([
  { name: 'is skipped', props: {}, attributes: 'type="button" disabled=""', focus: false },
  {
    name: 'stays in reach',
    props: { focusableWhenDisabled: true },
    attributes: 'type="button" aria-disabled="true"',
    focus: true,
  },
])('a disabled button $name', async ({ props, attributes, focus }) => {
  const onClick = vi.fn();
  const { container } = mount(
    <Button disabled {...props} onClick={onClick}>
      Save
    </Button>,
  );
  const button = find(container, 'button');
  expect(button.outerHTML).toBe(
    `<button data-slot="button" ${attributes} data-disabled="">Save</button>`,
  );
  // A button with the native `disabled` can't take the focus, while one with only `aria-disabled`
  // can. Neither may pass the press on.
  button.focus();
  expect(focused() === button).toBe(focus);
  await press(button);
  expect(onClick).not.toHaveBeenCalled();
});

test('a fieldset disables a button of any element', async () => {
  const { container, update } = mount(
    <fieldset disabled>
      <Button render={<span />}>Save</Button>
    </fieldset>,
  );
  // The browser disables only real form controls in a fieldset, so for a span the button has to
  // find out by itself and say so with ARIA. Hence the polling, here and when the fieldset is
  // enabled again.
  await expect.poll(() => find(container, 'span').ariaDisabled).toBe('true');
  update(
    <fieldset>
      <Button render={<span />}>Save</Button>
    </fieldset>,
  );
  await expect.poll(() => find(container, 'span').ariaDisabled).toBeNull();
});

test('a button that goes while it is pressed, or works, says nothing more', async () => {
  const work = createWork();
  const onClick = vi.fn(work.run);
  const { container, unmount } = mount(<Button onClick={onClick}>Save</Button>);
  const button = find(container, 'button');
  await press(button);
  const held = await hold(button);
  // The order matters: the button goes first, then the pointer is released and the work fails, so
  // both reach a button that is no longer there.
  unmount();
  await held.release();
  work.reject(new Error('Too late'));
  // One more press, elsewhere, gives anything left over from the held one a chance to show. The
  // count stays at the one press from before.
  await press(placeHtml('<p>Elsewhere</p>'));
  expect(onClick).toHaveBeenCalledTimes(1);
});
