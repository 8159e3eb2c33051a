/*
 * Checks the overlay store by itself, without a page or a host: first its list of entries and whom
 * it tells of changes, then its count of hosts.
 */
import { expect, test } from 'vitest';
import { createOverlays } from '#weftkit/core/page/overlays/overlays.ts';

test('entries wait in order until their writer takes them back', () => {
  const overlays = createOverlays();
  const seen: number[] = [];
  const stop = overlays.subscribe(() => seen.push(overlays.entries().length));
  const first = overlays.mount('toaster', 1);
  const second = overlays.mount('toaster', 2);
  expect(first).not.toBe(second);
  expect(overlays.entries().map(({ data }) => data)).toEqual([1, 2]);

  const list = overlays.entries();
  // Numbers begin at 1, so no entry has this id, and the list must stay the very same object.
  overlays.unmount('toaster-0');
  expect(overlays.entries()).toBe(list);
  overlays.unmount(first);
  stop();
  overlays.unmount(second);
  expect(seen).toEqual([1, 2, 1]);
});

test('a host counts until it is released, once', () => {
  const { attachHost, hasHost } = createOverlays();
  const releases = [attachHost(), attachHost()];
  releases[0]?.();
  releases[0]?.();
  expect(hasHost()).toBe(true);
  releases[1]?.();
  expect(hasHost()).toBe(false);
});
