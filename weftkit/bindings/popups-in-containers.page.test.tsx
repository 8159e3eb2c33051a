/** Every popup of the kit in everything that it may stand in. */
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { expect, test, vi } from 'vitest';
import { Dialog, DialogContent } from '#weftkit/bindings/dialog.tsx';
import { Menu, MenuContent, MenuContextTrigger, MenuItem } from '#weftkit/bindings/menu.tsx';
import { Toolbar, ToolbarButton } from '#weftkit/bindings/toolbar.tsx';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { everyPopup } from '#weftkit/testing/every-popup.tsx';
import { hover, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/**
 * One spy serves every case, so each run clears it first. It prevents the default because a submit
 * that does get through would otherwise navigate the test page away.
 */
const submitted = vi.fn((event: { preventDefault(): void }) => event.preventDefault());

/** `later` is how it looks after something happened to it. */
const containers: Record<string, (popup: ReactNode, later: boolean) => ReactNode> = {
  'a list row that moves': (popup, later) => (
    <ul>
      {(later ? ['second', 'first'] : ['first', 'second']).map((row) => (
        <li key={row}>{row === 'first' ? popup : row}</li>
      ))}
    </ul>
  ),
  'a toolbar': (popup) => (
    <Toolbar>
      <ToolbarButton>Bold</ToolbarButton>
      {popup}
      <ToolbarButton>Italic</ToolbarButton>
    </Toolbar>
  ),
  'a form': (popup) => (
    <form onSubmit={submitted}>
      <input name="topic" />
      {popup}
      <button type="submit">Save</button>
    </form>
  ),
  'a menu': (popup) => (
    <Menu defaultOpen>
      <MenuContent id="around">
        <MenuItem>New</MenuItem>
        {popup}
      </MenuContent>
    </Menu>
  ),
  'a dialog': (popup) => (
    <Dialog defaultOpen>
      <DialogContent id="around">
        <input />
        {popup}
      </DialogContent>
    </Dialog>
  ),
  'an area with a menu of its own': (popup) => (
    <Menu>
      <MenuContextTrigger>{popup}</MenuContextTrigger>
      <MenuContent>
        <MenuItem>New</MenuItem>
      </MenuContent>
    </Menu>
  ),
  'a pane that scrolls': (popup, later) => <Pane scrolled={later ? 10 : 0}>{popup}</Pane>,
  'an element that hides for a moment': (popup, later) => (
    <Blinking hides={later}>{popup}</Blinking>
  ),
};

function Pane({ scrolled, children }: { readonly scrolled: number; readonly children: ReactNode }) {
  const pane = useRef<HTMLDivElement>(null);
  // Runs in the same commit that changes `scrolled`. The content is 300 high in a pane of 60, and
  // the popup's place begins 20 from its top, so scrolling by 10 moves it to 10 and leaves it in
  // view.
  useLayoutEffect(() => {
    pane.current?.scrollTo(0, scrolled);
  }, [scrolled]);
  return (
    <div ref={pane} style={{ height: 60, overflow: 'auto' }}>
      <div style={{ height: 300, paddingTop: 20 }}>{children}</div>
    </div>
  );
}

function Blinking({ hides, children }: { readonly hides: boolean; readonly children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!hides || !element.current) return;
    const { style } = element.current;
    // Written to the element itself, so React knows nothing of it and keeps the children mounted.
    style.display = 'none';
    // Two frames, since the first callback still runs before the next drawing: showing the element
    // again there would mean that it was never drawn as hidden.
    requestAnimationFrame(() => {
      requestAnimationFrame(() => {
        style.display = '';
      });
    });
  }, [hides]);
  return <div ref={element}>{children}</div>;
}

/** These stay only for as long as the pointer finds what they belong to. */
const hovered = ['hover card', 'tooltip'];

/** What opens it, unless that's Enter on its trigger. */
const opened: Record<string, (trigger: HTMLElement) => Promise<void>> = {
  // The keys go to whatever has the focus, so the trigger must be focused before this is called.
  combobox: () => pressKeys('ArrowDown'),
  'hover card': hover,
  tooltip: hover,
};

/**
 * Pairs each popup with each container, except that those which depend on the pointer skip the
 * container that hides, where closing is right. The exception goes by the word "hides" in the
 * container's key: a tooltip gets seven of the eight containers.
 */
const cases = Object.keys(everyPopup).flatMap((name) =>
  Object.keys(containers)
    .filter((where) => !(hovered.includes(name) && where.includes('hides')))
    .map((where) => [name, where] as const),
);

test.each(cases)(
  'a %s in %s stays, takes keys, closes alone and gives the focus back',
  async (name, where) => {
    submitted.mockClear();
    const controller = createPopupController();
    const popup = <div id="place">{everyPopup[name]?.(controller)}</div>;
    const { container, update } = mount(containers[where]?.(popup, false));
    // Looks inside `#place` only, as a toolbar, form or dialog brings buttons and fields of its
    // own.
    const trigger = find(container, '#place :is(button, input, a)');
    // Only the menu and the dialog have this element; elsewhere it is null and the checks on it
    // are skipped.
    const around = container.querySelector('#around');
    // A dialog moves the focus into itself once open. Without waiting for that, it could take the
    // focus from the trigger after the next line gave it.
    if (around?.role === 'dialog')
      await expect.poll(() => around.contains(activeElement())).toBe(true);
    trigger.focus();
    await (opened[name]?.(trigger) ?? pressKeys('Enter'));
    await expect.poll(() => controller.isOpen()).toBe(true);

    // The last open popover in document order, looked up anew at each call, since a popup may be
    // drawn again in between.
    const content = () => [...document.querySelectorAll(':popover-open')].at(-1);
    // Shown means that the middle of the popup is really on top there: at x 100 and width 80 it
    // asks at 140. With nothing open the empty rectangle has width 0, and the container's own
    // popover doesn't count.
    const isShown = () => {
      const { x, y, width, height } = content()?.getBoundingClientRect() ?? new DOMRect();
      const top = document.elementFromPoint(x + width / 2, y + height / 2);
      return content() !== around && width > 0 && !!content()?.contains(top);
    };
    await expect.poll(isShown).toBe(true);
    // Either the trigger or something in the popup, depending on the kind. Whatever it is must
    // still have the focus after the container changed.
    const keyboard = activeElement();
    update(containers[where]?.(popup, true));
    // Whatever hides or moves it has happened by then.
    await new Promise((done) => setTimeout(done, 60));
    await expect.poll(isShown).toBe(true);
    expect(activeElement()).toBe(keyboard);

    // A toolbar or a menu around could take these keys for itself; the popup has to stay open all
    // the same.
    if (!hovered.includes(name)) await pressKeys('ArrowRight', 'ArrowLeft');
    expect(controller.isOpen()).toBe(true);
    // One Escape may close one layer only: the popup goes, and the menu or dialog around it is
    // still open below.
    await pressKeys('Escape');
    await expect.poll(() => controller.isOpen()).toBe(false);
    await expect.poll(activeElement).toBe(trigger);
    if (around) expect(around.matches(':popover-open')).toBe(true);
    expect(submitted).not.toHaveBeenCalled();
  },
);
