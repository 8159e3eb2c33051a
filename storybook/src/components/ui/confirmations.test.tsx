/*
 * Renders a button and a field error to static markup, without a browser, and reads the result as
 * a string: the question a destructive button carries, and the messages an error shows.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { FieldError } from '#storybook/src/components/ui/field.tsx';

// A text label is trimmed and named in the question, an icon's `aria-label` is not. A question of
// one's own replaces the derived one.
test.each([
  [{ children: ' Delete server ' }, 'Delete server. This can&#x27;t be undone.'],
  [{ children: <i />, 'aria-label': 'Delete' }, 'This can&#x27;t be undone.'],
  [{ children: 'Leave', 'data-agent-confirm': 'Leaves the call' }, 'Leaves the call'],
  [{ children: 'Save', variant: 'default' as const }, undefined],
])('a bot that presses the button with %o has to ask first', (props, asked) => {
  const markup = renderToStaticMarkup(<Button variant="destructive" {...props} />);
  expect(/data-agent-confirm="([^"]*)"/.exec(markup)?.[1]).toBe(asked);
});

test.each([
  [[{ message: 'Too short' }, { message: 'Too short' }], 'Too short'],
  [[{ message: 'Too short' }, { message: 'No number' }], '<li>Too short</li><li>No number</li>'],
  [[], ''],
])('an error is said once, and several in a list', (errors, shown) => {
  const markup = renderToStaticMarkup(<FieldError errors={errors} />);
  // Wrappers are stripped, so only the words and the list items are compared.
  expect(markup.replace(/<\/?(div|ul)[^>]*>/g, '')).toBe(shown);
});
