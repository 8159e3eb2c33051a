/*
 * Opens a combobox in a real browser, filters its list down to one row and checks that the search
 * field hardly moves. It runs with the popup below its button and again above it, because a list
 * that gets shorter pulls at a different edge of the popup in each case.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import {
  Combobox,
  ComboboxContent,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
  ComboboxValue,
} from '#storybook/src/components/ui/combobox.tsx';
import { press, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Nine rows make the popup tall enough for a jump to show; only one label contains a 7.
 */
const BOATS = Array.from({ length: 9 }, (_, index) => `Boat ${index + 1}`);

test.each(['bottom', 'top'])(
  'the search field stays where it is while its list gets shorter, at the %s',
  async (side) => {
    // Pinned to the edge opposite the wanted side, so the popup has its room there: for `top` the
    // button sits 150px above the bottom of the window.
    mount(
      <div style={{ position: 'fixed', [side === 'top' ? 'bottom' : 'top']: 150 }}>
        <Combobox<string>>
          <ComboboxValue aria-label="Boat">Any</ComboboxValue>
          <ComboboxContent>
            <ComboboxInput aria-label="Search boats" />
            <ComboboxList>
              {BOATS.map((boat) => (
                <ComboboxItem key={boat} value={boat}>
                  {boat}
                </ComboboxItem>
              ))}
            </ComboboxList>
          </ComboboxContent>
        </Combobox>
      </div>,
    );
    await press(page.getByRole('button', { name: 'Boat' }));
    const field = page.getByRole('combobox', { name: 'Search boats' });
    await expect.element(field).toHaveFocus();
    const top = () => field.element().getBoundingClientRect().top;
    expect(field.element().closest('[data-side]')).toHaveAttribute('data-side', side);
    // Measured before typing, while all nine rows are still there.
    const before = top();

    await type('7');
    await expect.element(page.getByRole('option')).toHaveTextContent('Boat 7');
    // The popup may still have been on its way, which is short.
    await expect.poll(() => Math.abs(top() - before)).toBeLessThan(9);
  },
);
