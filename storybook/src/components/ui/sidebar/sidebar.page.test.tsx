/*
 * Runs the sidebar with its provider in a real browser, at a wide and at a narrow window size.
 * Frame holds the open state as an app would and puts a second, fixed sidebar inside; Places has
 * two rows to switch between. The tests look at what shows, and at the cookie as the trace of each
 * fold.
 */
import { useState } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import {
  Sidebar,
  SidebarMenuButton,
  SidebarTrigger,
} from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { SidebarProvider } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

// Size and cookie belong to the page and outlive a test. The last test expects no cookie at all,
// so one left behind would fail it.
afterEach(async () => {
  await page.viewport(1280, 820);
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store answers only later
  document.cookie = 'sidebar_state=; max-age=0';
});

/**
 * The input prevents the default of each key, which is how a field claims a shortcut for itself.
 * The inner provider has no `onOpenChange`, so it registers no key and its column can't fold.
 */
function Frame() {
  const [open, setOpen] = useState(true);
  return (
    <SidebarProvider open={open} onOpenChange={setOpen}>
      <Sidebar>
        <SidebarMenuButton isActive>general</SidebarMenuButton>
      </Sidebar>
      <SidebarTrigger />
      <input aria-label="Bold" onKeyDown={(event) => event.preventDefault()} />
      {/* The settings window has a column of its own, which stays. */}
      <SidebarProvider>
        <Sidebar collapsible="none">
          <SidebarMenuButton>Appearance</SidebarMenuButton>
        </Sidebar>
      </SidebarProvider>
    </SidebarProvider>
  );
}

function Places() {
  const [open, setOpen] = useState('boats');
  return (
    <SidebarProvider>
      <Sidebar>
        {['boats', 'ropes'].map((name) => (
          <SidebarMenuButton key={name} isActive={name === open} onClick={() => setOpen(name)}>
            {name}
          </SidebarMenuButton>
        ))}
      </Sidebar>
    </SidebarProvider>
  );
}

/**
 * A locator searches anew at each use, so it can be made before anything is mounted.
 */
const row = page.getByRole('button', { name: 'general' });
/**
 * A folded column stays in the document and is only made inert, so its absence can't be the sign.
 */
const isFolded = () => !!row.element().closest('[inert]');

test('a key folds the column, unless a field took it, and the cookie remembers', async () => {
  mount(<Frame />);
  await expect.element(row).toHaveAttribute('aria-current', 'page');
  await pressKeys('Control+b');
  await expect.poll(isFolded).toBe(true);
  expect(document.cookie).toContain('sidebar_state=false');
  await expect.element(page.getByRole('button', { name: 'Appearance' })).toBeVisible();

  await press(page.getByRole('textbox', { name: 'Bold' }));
  // Had the shortcut run, the column would have opened and the cookie would now say true.
  await pressKeys('Control+b');
  expect(document.cookie).toContain('sidebar_state=false');

  await press(page.getByRole('button', { name: 'Toggle sidebar' }));
  await expect.poll(isFolded).toBe(false);
  expect(document.cookie).toContain('sidebar_state=true');
});

test('whoever goes back at once gets there, though the slip is still on its way', async () => {
  mount(<Places />);
  const boats = page.getByRole('button', { name: 'boats' });
  // Measured before the slip moves, then pressed as a bare point: whatever lies on top there gets
  // the press, so a slip that caught the pointer would fail the test.
  const { x, y } = boats.element().getBoundingClientRect();
  await press(page.getByRole('button', { name: 'ropes' }));
  await press({ x: x + 20, y: y + 10 });
  await expect.element(boats).toHaveAttribute('aria-current', 'page');
});

test('in a narrow window it is a dialog, which begins closed', async () => {
  await page.viewport(640, 700);
  mount(<Frame />);
  // A closed dialog draws no rows, though `open` is true in Frame: in a narrow window that state
  // doesn't count.
  expect(row.elements()).toEqual([]);
  await pressKeys('Control+b');
  await expect.element(page.getByRole('dialog', { name: 'Navigation' })).toBeVisible();
  await expect.element(row).toBeVisible();
  await pressKeys('Escape');
  await expect.poll(() => row.elements().length).toBe(0);

  await pressKeys('Control+b');
  await expect.element(row).toBeVisible();
  // Widening must also forget that the dialog was open, else it would be back as soon as the
  // window is narrow again.
  await page.viewport(1280, 820);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await page.viewport(640, 700);
  await expect.poll(() => row.elements().length).toBe(0);
  // Opening the dialog writes no cookie; only folding the column does.
  expect(document.cookie).not.toContain('sidebar_state');
});
