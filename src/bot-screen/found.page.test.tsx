import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { scan } from '#weftkit/core/page/agent/lookup.ts';
import { atOnce } from '#weftkit/core/page/agent/slices.ts';
import { nameOf } from '#weftkit/core/page/observe/labels.ts';
import { bound, entries } from '#weftkit/core/page/observe/registry.ts';

const PRESSED =
  'button, [role=button], [role=tab], input:not([type=hidden], [type=file]), textarea';
const KEPT_OUT = '[data-agent-hidden], [inert], [aria-hidden=true], [role=grid]';

/** What a person could press or write in, and no bot would find. */
function missing() {
  atOnce(scan());
  const known = new Set(
    [...entries.values()].flatMap(({ instance }) => {
      const held = instance.deref();
      return held ? bound(held).map(({ el }) => el) : [];
    }),
  );
  return [...document.querySelectorAll<HTMLElement>(PRESSED)]
    .filter((element) =>
      element.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true }),
    )
    .filter((element) => !element.closest(KEPT_OUT) && !known.has(element))
    .map(nameOf);
}

test('a bot finds by its words whatever a person can press, in each place of a server', async () => {
  const { serverId, idOf } = await openWorkspace();
  const project = idOf('Repair café, March');
  const agent = createAgent();
  const press = async (ref: string) =>
    expect((await agent.act({ steps: [{ ref, action: 'press' }] })).error).toBeUndefined();

  await press('Cards');
  await expect.element(page.getByRole('searchbox', { name: 'Search cards' })).toBeVisible();
  expect(missing()).toEqual([]);
  openPlace({ room: serverId, channelId: CARDS });
  openPlace({ room: serverId, channelId: project });
  moveIn(project, (where) => choose(where, 'tickets'));
  const ticket = page.getByRole('button', { name: 'Status for REP-30: Open' });
  await expect.element(ticket).toBeVisible();
  expect(missing()).toEqual([]);
  await press('Status for REP-30: Open');
  await expect.element(page.getByRole('menu')).toBeVisible();
  const { error } = await agent.act({
    steps: [{ ref: 'Search tickets', action: 'setValue', args: ['Umbrellas'] }],
  });
  expect(error).toBeUndefined();
  await expect.element(ticket).not.toBeInTheDocument();
  await expect.element(page.getByText('Umbrellas').first()).toBeVisible();
});
