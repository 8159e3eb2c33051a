import axe from 'axe-core';
import { createElement } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { layerCount, layers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { modalRegistry } from '#weftkit/core/foundation/popups/page-behind/modal-registry.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { everyPopup } from '#weftkit/testing/every-popup.tsx';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';

function mountPopups(...names: string[]) {
  const controllers = names.map(createPopupController);
  const mounted = names.map((name, at) => everyPopup[name]?.(controllers[at] ?? {}));
  mount(createElement('main', undefined, <h1>Page</h1>, ...mounted));
  return controllers;
}

test.each(Object.keys(everyPopup))('nothing about an open %s keeps anybody out', async (name) => {
  const [popup] = mountPopups(name);
  popup?.setOpen(true);
  await expect.poll(() => document.querySelector(':popover-open')).not.toBeNull();
  await nextPicture();
  const { violations } = await axe.run();
  expect(violations.map((rule) => `${rule.help}: ${rule.nodes.map(({ html }) => html)}`)).toEqual(
    [],
  );
});

/** What popups may have changed in the page. */
const traces = () => ({
  layers: layers.stack.length + layers.listening.size,
  locks: modalRegistry.locks.size,
  inert: modalRegistry.inert.size + document.querySelectorAll('[inert]').length,
  shown: document.querySelectorAll(':popover-open').length,
  overflow: document.documentElement.style.overflow,
});
const NO_TRACES = { layers: 0, locks: 0, inert: 0, shown: 0, overflow: '' };

test.each(Object.keys(everyPopup))('500 times a %s leave nothing behind', async (name) => {
  const [first, second] = mountPopups(name, name);
  const set = (popup: typeof first, open: boolean) => flushSync(() => popup?.setOpen(open));
  /** The second one opens over the first, which closes beneath it. */
  const round = async (wait?: () => Promise<unknown>) => {
    set(first, true);
    await wait?.();
    set(second, true);
    set(first, false);
    await wait?.();
    set(second, false);
  };
  await round(nextPicture);
  await expect.poll(traces).toEqual(NO_TRACES);
  const left = countLeftovers();

  // Submenus count as well. Mostly too quick to be seen, and sometimes long enough to freeze the page.
  const before = layerCount();
  for (let rounds = 0; layerCount() < before + 500; rounds++) {
    await round(rounds % 25 ? undefined : nextPicture);
  }
  await expect
    .poll(() => ({ ...traces(), ...left() }))
    .toEqual({
      ...NO_TRACES,
      listeners: 0,
      observers: 0,
    });
});

const nextPicture = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
