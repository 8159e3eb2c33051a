/*
 * Checks in a real browser that text matching no option can be made into one. The create row is
 * assembled here from a slot and a component that registers it on the combobox's handle. The
 * single test then runs through creating, failing and retrying, each step building on the state
 * the last one left.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  Combobox,
  ComboboxContent,
  ComboboxInput,
  ComboboxList,
  useCombobox,
} from '#weftkit/bindings/combobox.tsx';
import type { PrimitiveHandle } from '#weftkit/bindings/handle.ts';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import type { ComboboxApi } from '#weftkit/core/components/combobox/combobox-api.ts';
import type { ComboboxState } from '#weftkit/core/components/combobox/combobox-state.ts';
import { CREATE } from '#weftkit/core/components/combobox/create-row.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Returns its argument unchanged; it's there only to type the slot.
 */
const slot: SlotMaker<ComboboxState, ComboboxApi> = (given) => given;

/** The row is a feature: whoever wants one brings its part along. */
const createRow = {
  slots: {
    create: slot({
      props: { onCreate: typed<(text: string) => unknown>('action'), minLength: 'number' },
      state: ({ pending, error }) => ({ pending, failed: error !== undefined }),
      present: (state, { props, api }) => api.internal.createShown(state, props),
      press: ({ api }, event) => api.internal.choose(CREATE, event),
    }),
  },
};

function CreateRow(props: { onCreate: (text: string) => unknown }) {
  const handle = useCombobox();
  // Registers the slot before `usePart` below asks for `create`.
  handle.instance.use(createRow);
  type Handle = PrimitiveHandle<
    Record<never, never>,
    ComboboxState,
    ComboboxApi,
    typeof createRow.slots
  >;
  // Pending is asked first because an earlier error stays in the state until a retry succeeds.
  const children = ({ pending, failed }: { pending: boolean; failed: boolean }) =>
    pending ? 'Creating' : failed ? 'Failed' : 'Create';
  return usePart(handle as unknown as Handle, 'create', props, { children } as object, 'button');
}

const field = () => page.getByRole('combobox').element() as HTMLInputElement;
/**
 * Matches all three labels, and yields undefined when there's no row.
 */
const row = () => page.getByRole('button', { name: /Creat|Failed/ }).elements()[0];
const isOpen = () => field().ariaExpanded === 'true';

test('what is no option yet can become one', async () => {
  // Only the first call gets this promise; later ones return undefined and succeed.
  const { promise, reject } = Promise.withResolvers<void>();
  const onCreate = vi.fn().mockReturnValueOnce(promise);
  mount(
    <Combobox items={['Äpple', 'Fig']}>
      <ComboboxInput aria-label="Fruit" />
      <ComboboxContent>
        <ComboboxList />
        <CreateRow onCreate={onCreate} />
      </ComboboxContent>
    </Combobox>,
  );
  field().focus();
  // Case and accents are folded, so "apple" already names "Äpple" and no row appears.
  await type('apple');
  expect(row()).toBeUndefined();
  await type(' pie ');
  await expect.poll(() => row()?.textContent).toBe('Create');
  await press(row() as Element);
  // Ignored while the first creation is pending, hence one call, with the text trimmed.
  await pressKeys('Enter');
  expect(onCreate.mock.calls).toEqual([['apple pie']]);
  expect(row()?.textContent).toBe('Creating');

  reject(new Error('Offline'));
  await expect.poll(() => row()?.textContent).toBe('Failed');
  expect(isOpen()).toBe(true);
  // The retry succeeds and closes the popup.
  await pressKeys('Enter');
  await expect.poll(isOpen).toBe(false);
  expect(onCreate).toHaveBeenCalledTimes(2);
});
