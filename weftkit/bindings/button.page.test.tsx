import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { Button } from '#weftkit/bindings/button.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

test('a press whose work takes time shows as pending, and keeps what went wrong', async () => {
  let fail = (_reason: Error) => {};
  let presses = 0;
  const { container } = mount(
    <StrictMode>
      <Button
        onClick={() => {
          presses++;
          return new Promise((_done, reject) => {
            fail = reject;
          });
        }}
      >
        {({ error }) => (error instanceof Error ? error.message : 'Save')}
      </Button>
    </StrictMode>,
  );
  const button = find(container, 'button');
  expect(button.outerHTML).toBe('<button data-slot="button" type="button">Save</button>');

  await press(button);
  expect(button.hasAttribute('data-pending')).toBe(true);
  await press(button);
  expect(presses).toBe(1);

  fail(new Error('No room left'));
  await expect.poll(() => button.textContent).toBe('No room left');
  expect(button.hasAttribute('data-pending')).toBe(false);
});
