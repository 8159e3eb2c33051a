/*
 * Checks how our options are translated for the kit's toast queue, then what that queue holds once
 * notices are shown, replaced and dismissed.
 */
import { expect, test, vi } from 'vitest';
import { toast, toLayers } from '#storybook/src/lib/toast.ts';
import { toast as queue } from '#weftkit/core/components/toast/toaster.ts';

test('options reach the queue in its own words', () => {
  expect(toLayers()).toEqual({});
  expect(toLayers({ actionClassName: 'danger', duration: 1 })).toEqual({
    data: { actionClassName: 'danger' },
    duration: 1,
  });

  // Never settles, so a button that waited for it would hang. Both buttons share it, hence two
  // calls at the end.
  const onClick = vi.fn(() => new Promise(() => {}));
  const { action, cancel } = toLayers({
    action: { label: 'Undo', onClick },
    cancel: { label: 'Keep', onClick },
  });
  expect([action?.label, cancel?.label]).toEqual(['Undo', 'Keep']);
  // The result stays behind: a toast never waits for what its buttons set going.
  expect(action?.onAction?.({ source: 'mouse' })).toBeUndefined();
  expect(cancel?.onCancel?.({ source: 'mouse' })).toBeUndefined();
  expect(onClick).toHaveBeenCalledTimes(2);
});

test('a notice replaces the one with its id, and stands until it is dismissed', () => {
  toast('Deleted', {
    id: 'n1',
    action: { label: 'Undo', onClick: () => {} },
    // Goes with the first notice only: the second passes neither an action nor an `onDismiss`, so
    // nothing of these may be left when it is dismissed.
    onDismiss: (details) => details.cancel(),
  });
  const id = toast.error('No', { id: 'n1', description: 'Because' });
  const shown = queue.toasts();
  expect(shown).toMatchObject([{ id: 'n1', type: 'error', title: 'No', description: 'Because' }]);
  expect(shown[0]?.action).toBeUndefined();
  toast.dismiss(id);
  // The queue outlives a test, so it is also left empty here.
  expect(queue.toasts()).toEqual([]);
});
