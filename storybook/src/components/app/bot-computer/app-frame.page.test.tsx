/*
 * Checks in a browser that an embedded page which keeps grabbing the focus can't take what is
 * typed beside it. The one test goes through three stages: the frame is closed for its grab,
 * opened again by a press, and closed once more after the person returns to the text.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { AppFrame } from '#storybook/src/components/app/bot-computer/app-frame.tsx';
import { press, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/** Takes the focus again and again, and says so as soon as it has it. */
const GREEDY = `data:text/html,<input><script>
  const field = document.querySelector('input');
  setInterval(() => field.focus(), 5);
</script>`;

const use = () => page.getByRole('button', { name: 'Use Greedy' });

test('what is typed stays where it is typed, until the app is pressed and after it was', async () => {
  mount(
    <>
      <p contentEditable suppressContentEditableWarning>
        to be
      </p>
      <div style={{ position: 'relative', height: 200 }}>
        <AppFrame url={GREEDY} title="Greedy" />
      </div>
    </>,
  );
  // Anchored at the end, so it still matches once words stand in front.
  const field = page.getByText(/to be$/);
  await press(field);
  // Puts the caret before "to be", so the finished sentence shows whether a letter was lost.
  getSelection()?.collapse(field.element(), 0);
  await expect.element(page.getByText('It tried to take what you type')).toBeVisible();
  await type('The question is whether a word gets lost, or not ');
  await expect
    .element(field)
    .toHaveTextContent('The question is whether a word gets lost, or not to be');

  await press(use());
  // While a framed page has the focus, the outer document reports the iframe element as the active
  // one.
  await expect.poll(() => document.activeElement).toBeInstanceOf(HTMLIFrameElement);
  await expect.element(use()).not.toBeInTheDocument();
  await press(field);
  await expect.element(page.getByText('It tried to take what you type')).toBeVisible();
  await expect.element(field).toHaveFocus();
});
