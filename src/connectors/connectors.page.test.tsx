/*
 * Drives the server's connector settings in a real browser, from the press of a button to the row
 * that appears. The first test has two admins change the same list and follows a sign-in up to the
 * window it would open. The second sends a refused link and then loses an answer, to show that the
 * form keeps its text and that a repeated try adds nothing twice.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, type } from '#weftkit/testing/gestures.ts';

/** Pages that the browser was to open. */
function watchBrowser() {
  // The real function is kept so that it can be put back after the test.
  const { open } = window;
  const opened: string[] = [];
  window.open = (url) => {
    opened.push(String(url));
    // The caller gets no window, as when a browser blocks the popup, so nothing may depend on the
    // result.
    return null;
  };
  // Runs when the test fails as well, so the replacement doesn't reach the next test.
  onTestFinished(() => {
    window.open = open;
  });
  // The same array that later calls fill, which is why it can be polled.
  return opened;
}

test('a server is connected to the list of tools, beside what somebody else has just added', async () => {
  const opened = watchBrowser();
  const { serverId } = await openWorkspace({ channels: ['water'] });
  openSettings('server-connections');
  const add = page.getByRole('button', { name: 'Add connector' });
  await expect.element(page.getByText('No connectors yet.')).toBeVisible();
  await press(add);
  await expect.element(page.getByRole('button', { name: 'Add Tool list' })).toBeVisible();

  // Another admin's dialog stood open just as long.
  const { id } = await rpc.environments.global({ serverId });
  const theirs = { name: 'Tides', url: 'https://tides.invalid/mcp' };
  // Written past the page, which has read an empty list by now. Adding "Tool list" must therefore
  // start from a fresh read, or saving the whole list would wipe out "Tides".
  await rpc.environments.update({ id, connectors: [theirs] });

  await press(page.getByRole('button', { name: 'Add Tool list' }));
  const row = (name: string) => page.getByRole('listitem').filter({ hasText: name });
  await expect.element(row('Tool list').getByText('Finish signing in')).toBeVisible();
  await expect.element(row('Tides')).toBeVisible();
  // The sign-in address is asked of the backend first, so the window opens some time after the
  // press.
  await expect.poll(() => opened).toEqual([expect.stringContaining('/tools/sign-in?')]);
  // Nobody pressed anything for this row: the page itself tries connectors of unknown status.
  // Names under .invalid never resolve, so no answer can come.
  await expect.element(row('Tides').getByText('Couldn’t connect: no answer')).toBeVisible();

  await press(row('Tool list').getByRole('button', { name: 'Cancel' }));
  await press(page.getByRole('button', { name: 'Connect Tool list' }));
  // The count includes the window from the first sign-in, so 2 means one more.
  await expect.poll(() => opened.length).toBe(2);
  await press(page.getByRole('button', { name: 'More for Tool list' }));
  await press(page.getByRole('menuitem', { name: 'Remove' }));
  // Removal filters by name, so the other admin's row has to outlive it.
  await expect.element(row('Tool list')).not.toBeInTheDocument();
  await expect.element(row('Tides')).toBeVisible();
});

test('a connector that can’t be added keeps what was typed', async () => {
  const { backend } = await openWorkspace({ channels: ['water'] });
  openSettings('server-connections');
  await press(page.getByRole('button', { name: 'Add connector' }));
  await expect.element(page.getByRole('button', { name: 'Add Tool list' })).toBeVisible();
  await press(page.getByRole('button', { name: 'Add a custom one' }));
  await type('Tides');
  await press(page.getByLabelText('Remote MCP server link'));
  // Plain http is refused, and the dialog stays open with its text.
  await type('http://tides.invalid/mcp');
  const submit = page.getByRole('button', { name: 'Add', exact: true });
  await press(submit);
  await expect.element(page.getByText('starts with https://')).toBeVisible();
  const link = page.getByLabelText('Remote MCP server link');
  await link.fill('https://tides.invalid/mcp');
  // The answer to what has been done gets lost.
  await backend.misbehave({ to: 'environments.update', how: 'drop', times: 1 });
  // The change is made but its answer is dropped, so the dialog reports a failure although the
  // link is already kept.
  await press(submit);
  await expect.element(page.getByText('Check your connection')).toBeVisible();
  await expect.element(link).toHaveValue('https://tides.invalid/mcp');
  await press(submit);
  await expect.element(page.getByRole('list', { name: 'Connectors list' })).toBeVisible();
  await expect.element(submit).not.toBeInTheDocument();
  const rows = page.getByRole('list', { name: 'Connectors list' }).getByRole('listitem');
  // The repeated try finds the same name and link in the list and leaves it as it is: one row, not
  // two.
  expect(rows.elements()).toHaveLength(1);
});
