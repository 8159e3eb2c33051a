import { Activity, type ReactNode, StrictMode, Suspense, use, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test } from 'vitest';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { Counter, type counter } from '#weftkit/testing/counter.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { heard } from '#weftkit/testing/questions.ts';

const parts = (
  <>
    <Counter.Label>Guests</Counter.Label>
    <Counter.Step>{({ value }) => value}</Counter.Step>
    <Counter.Input />
  </>
);

const formData = (form: HTMLFormElement) => Object.fromEntries(new FormData(form));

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
  const [first] = container.querySelectorAll('button');
  if (!first) throw new Error('No button');
  expect(formData(form)).toEqual({ guests: '2', rooms: '0' });
  expect(await heard(find(container, '[data-slot=counter]'))).toMatchObject({
    role: 'group',
    name: 'Guests',
  });

  await press(first);
  expect(first.textContent).toBe('3');
  expect(formData(form)).toEqual({ guests: '3', rooms: '0' });

  form.reset();
  await expect.poll(() => formData(form)).toEqual({ guests: '2', rooms: '0' });
  expect(first.textContent).toBe('2');
});
