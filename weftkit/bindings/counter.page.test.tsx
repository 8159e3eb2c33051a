/*
 * Drives real counters in a browser and checks what a user, a form, React and the garbage
 * collector can see of them. Tests mount elements, press the buttons found in them, then read
 * text, form data or a log of renders; results that may arrive late are polled. The tests about
 * leftovers go through `watchInstances`, which puts a function on the shared `watchers` object and
 * takes it off when the test finishes. The `renders` list is shared by the module too, so its
 * exact contents hold only while a single test mounts `Guests`.
 */
import { Activity, StrictMode, Suspense, use, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { watchers } from '#weftkit/core/foundation/kernel/watchers.ts';
import { Counter, type counter } from '#weftkit/testing/counter.ts';
import { hold, press } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { heard } from '#weftkit/testing/questions.ts';

type Api = ReturnType<typeof counter>['api'];

/**
 * The step shows the value as its own text, so a test can read the counter's state from the button
 * it presses.
 */
const parts = (
  <>
    <Counter.Label>Guests</Counter.Label>
    <Counter.Step>{({ value }) => value}</Counter.Step>
    <Counter.Input />
  </>
);

const formData = (form: HTMLFormElement) => Object.fromEntries(new FormData(form));

const renders: string[] = [];

function Guests() {
  const [guests, setGuests] = useState(1);
  return (
    <Counter.Root name="guests" value={guests} onValueChange={setGuests}>
      <Counter.Step>
        {({ value }) => {
          // Logs the owner's state next to the value the part was given. A part that lagged behind
          // its owner would leave an entry such as "2 shown as 1".
          renders.push(`${guests} shown as ${value}`);
          return value;
        }}
      </Counter.Step>
      <Counter.Input />
    </Counter.Root>
  );
}

/**
 * Made once, outside the component, so `use` meets the same pending promise however often React
 * tries the render again.
 */
const never = new Promise<string>(() => {});
const Suspending = ({ waits }: { waits: boolean }) => (waits ? use(never) : null);

/** The instances in use, as a page observer would know them. */
function watchInstances() {
  const known = new Set<object>();
  // The function returned here is the way out: calling it takes the instance from the set, so the
  // size falls back to 0 once all have left.
  watchers.add = (instance) => {
    known.add(instance);
    return () => known.delete(instance);
  };
  onTestFinished(() => {
    delete watchers.add;
  });
  return known;
}

test('two counters in a form each have a name, a value and steps of their own', async () => {
  const { container } = mount(
    <StrictMode>
      <form>
        <Counter.Root name="guests" defaultValue={2}>
          {parts}
        </Counter.Root>
        <Counter.Root name="rooms">{parts}</Counter.Root>
      </form>
    </StrictMode>,
  );
  const form = find(container, 'form');
  const step = find(container, 'button');
  // The second counter has no default value and still sends "0" with the form.
  expect(formData(form)).toEqual({ guests: '2', rooms: '0' });
  expect(await heard(find(container, '[data-slot=counter]'))).toMatchObject({
    role: 'group',
    name: 'Guests',
  });

  await press(step);
  expect(step.textContent).toBe('3');
  expect(formData(form)).toEqual({ guests: '3', rooms: '0' });

  form.reset();
  // Resetting goes back to the default of 2, not to 0 and not to the pressed value of 3. The form
  // and the button's text are polled, as they may follow the reset later.
  await expect.poll(() => formData(form)).toEqual({ guests: '2', rooms: '0' });
  await expect.poll(() => step.textContent).toBe('2');
});

test('a counter has as many steps as somebody writes', async () => {
  const { container } = mount(
    <Counter.Root>
      <Counter.Step by={-1}>less</Counter.Step>
      <Counter.Step by={5}>{({ value }) => value}</Counter.Step>
    </Counter.Root>,
  );
  const [less, more] = container.querySelectorAll('button');
  if (!less || !more) throw new Error('No steps');
  await press(less);
  await press(more);
  await press(less);
  // Starting from 0, the presses give -1, then 4, then 3.
  expect(more.textContent).toBe('3');
});

test('a counter works in a shadow root', async () => {
  const host = placeHtml('').attachShadow({ mode: 'open' });
  const root = createRoot(host);
  // Unmounting inside `flushSync` finishes React's work before the test is over.
  onTestFinished(() => flushSync(() => root.unmount()));
  flushSync(() =>
    root.render(
      <form>
        <fieldset>
          <Counter.Root name="guests">{parts}</Counter.Root>
        </fieldset>
      </form>,
    ),
  );
  const form = find(host, 'form');
  const step = find(host, 'button');
  await press(step);
  expect(formData(form)).toEqual({ guests: '1' });
  form.reset();
  await expect.poll(() => step.textContent).toBe('0');

  // Set on the DOM element, not through a prop, so React has no render that could tell the step
  // about it.
  find(host, 'fieldset').disabled = true;
  await expect.poll(() => step.hasAttribute('disabled')).toBe(true);
});

test('a controlled value appears in its own render', async () => {
  const { container } = mount(<Guests />);
  await press(find(container, 'button'));
  // The whole list is compared, so an extra render fails as well. `StrictMode` would render twice
  // in development and has no place here.
  expect(renders).toEqual(['1 shown as 1', '2 shown as 2']);
  expect(find(container, 'input').value).toBe('2');
});

test('a cancelled change leaves the state, the element and the form as they were', async () => {
  const { container } = mount(
    <form>
      <Counter.Root name="guests" defaultValue={4} onValueChange={(_, details) => details.cancel()}>
        {parts}
      </Counter.Root>
    </form>,
  );
  // Markup holds attributes but not the live value of an input, hence the separate look at the
  // form data below.
  const before = container.innerHTML;
  await press(find(container, 'button'));
  expect(container.innerHTML).toBe(before);
  expect(formData(find(container, 'form'))).toEqual({ guests: '4' });
});

test('a change renders only who read it', () => {
  const rendered: number[] = [];
  const controller = createController<Api>();
  mount(
    Array.from({ length: 20 }, (_, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the list stays as it is
      <Counter.Root key={index} {...(index === 7 && { controller })}>
        <Counter.Label>
          {() => {
            // Labels log -1, which no index can be, so a label that renders again would show up in
            // the final list.
            rendered.push(-1);
            return 'Guests';
          }}
        </Counter.Label>
        <Counter.Step>
          {({ value }) => {
            rendered.push(index);
            return value;
          }}
        </Counter.Step>
      </Counter.Root>
    )),
  );
  // Drops the entries of the first render; what follows comes from the step alone.
  rendered.length = 0;
  // `flushSync` makes React render before the next line reads the list.
  flushSync(() => controller.step(5));
  expect(rendered).toEqual([7]);
});

test('a controller does nothing until its component is there, nor once it is gone', async () => {
  const controller = createController<Api>();
  expect(controller.step()).toBeUndefined();
  const { container, unmount } = mount(
    <Counter.Root controller={controller}>{parts}</Counter.Root>,
  );
  flushSync(() => controller.step(3));
  expect(find(container, 'button').textContent).toBe('3');
  unmount();
  // Polled, because the controller may let go of its component a little after the unmount.
  await expect.poll(() => controller.step()).toBeUndefined();
});

test('a hidden or suspended counter rests, and comes back with its value', async () => {
  const known = watchInstances();
  const page = (mode: 'visible' | 'hidden', waits: boolean) => (
    <StrictMode>
      <Activity mode={mode}>
        <Suspense fallback="Wait">
          <Counter.Root>{parts}</Counter.Root>
          <Suspending waits={waits} />
        </Suspense>
      </Activity>
    </StrictMode>
  );
  const { container, update } = mount(page('visible', false));
  const step = find(container, 'button');
  await press(step);
  // One instance is in use although `StrictMode` runs effects twice in development.
  expect(known.size).toBe(1);

  update(page('visible', true));
  // React keeps suspended content in the DOM and hides it. That is why `step` can still be pressed
  // after the next update.
  expect(step.checkVisibility()).toBe(false);
  update(page('visible', false));
  await press(step);
  expect(step.textContent).toBe('2');

  update(page('hidden', false));
  // A hidden `Activity` cleans up its effects but keeps its state: the set runs empty, yet the
  // next press goes from 2 to 3.
  await expect.poll(() => known.size).toBe(0);
  update(page('visible', false));
  await press(step);
  expect(step.textContent).toBe('3');
  expect(known.size).toBe(1);
});

function mountMany(count: number) {
  return mount(
    <fieldset>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list stays as it is
        <Counter.Root key={index} name="guests">
          {parts}
        </Counter.Root>
      ))}
    </fieldset>,
  );
}

test('a thousand counters leave no listener and no observer', async () => {
  const known = watchInstances();
  // One counter comes and goes before the count begins, so anything set up once by the first mount
  // isn't taken for a leftover of the thousand.
  mountMany(1).unmount();
  await expect.poll(() => known.size).toBe(0);
  const left = countLeftovers();
  const { unmount } = mountMany(1000);
  expect(known.size).toBe(1000);
  unmount();
  await expect.poll(() => known.size).toBe(0);
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});

test('nothing holds on to counters that are gone', async () => {
  const known = watchInstances();
  const { unmount } = mountMany(200);
  // Weak references don't keep the instances alive, and the set lets go of them as they leave.
  const counters = [...known].map((instance) => new WeakRef(instance));
  unmount();
  await expect.poll(() => known.size).toBe(0);
  const alive = async () => {
    // Collection is asked for again at each poll, since objects may become free only after React's
    // later work.
    await cdp().send('HeapProfiler.collectGarbage');
    return counters.filter((instance) => instance.deref()).length;
  };
  // React itself remembers what it rendered last.
  await expect.poll(alive).toBeLessThan(10);
});

test('a counter that goes while it is pressed takes everything along', async () => {
  const left = countLeftovers();
  const { container, unmount } = mount(<Counter.Root>{parts}</Counter.Root>);
  // The pointer is still down when the counter is unmounted, so the release comes when its button
  // has gone.
  const held = await hold(find(container, 'button'));
  unmount();
  await held.release();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});
