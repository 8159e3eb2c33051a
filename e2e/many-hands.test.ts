import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createPerson } from '#e2e/plenora.ts';
import { ticketStatusLabel } from '#storybook/src/lib/tickets/ticket-status.ts';

const LAMPS = ['Attic lamp', 'Hall lamp', 'Yard lamp', 'Desk lamp'];
const TURNS = 6;

/** Somebody who looks at the tickets. It is noted what they are told, though it may stand there for a moment only. */
async function openTickets(address: string) {
  const { page } = await createPerson(address).start();
  await page.getByRole('main').waitFor();
  await page.setViewportSize({ width: 1700, height: 1000 });
  await page.getByRole('button', { name: 'Repair café, March', exact: true }).click();
  await page.getByRole('tab', { name: 'Tickets' }).click();
  await row(page, 'Attic lamp').waitFor();
  await page.evaluate(() => {
    const told: string[] = [];
    Object.assign(window, { told });
    const last = new WeakMap<Element, string>();
    new MutationObserver(() => {
      for (const notice of document.querySelectorAll('[role=alert], [role=status]')) {
        const words = notice.textContent ?? '';
        if (last.get(notice) !== words) told.push(words);
        last.set(notice, words);
      }
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
  });
  return page;
}

const row = (page: Page, title: string) =>
  page.locator('li[data-ticket]', { has: page.getByRole('button', { name: title }) });

const statusOf = (page: Page, title: string) =>
  row(page, title).getByRole('button', { name: /^Status for/ });

const stands = async (page: Page, title: string, status: string) =>
  (await statusOf(page, title).getAttribute('aria-label'))?.endsWith(`: ${status}`);

/** Tells whether there was anything to change, as all these do. */
type Move = (page: Page, title: string, status: string) => Promise<boolean>;

/** By pointer, on the page of all cards. */
const drag: Move = async (page, title, status) => {
  const column = page.getByRole('group', { name: status, exact: true });
  const card = { name: new RegExp(`^Open card REP-\\d+: ${title}`) };
  const isThere = async () => (await column.getByRole('button', card).count()) > 0;
  if (await isThere()) return false;
  const drop = async () => {
    await page.getByRole('button', card).hover({ position: { x: 40, y: 15 } });
    await page.mouse.down();
    const { x, y, width } = (await column.boundingBox()) ?? { x: 0, y: 0, width: 0 };
    await page.mouse.move(x + width / 2, y + 150, { steps: 8 });
    await page.mouse.up();
    return isThere();
  };
  // Somebody else may have moved it from under the pointer.
  await expect.poll(drop).toBe(true);
  return true;
};

const choose: Move = async (page, title, status) => {
  if (await stands(page, title, status)) return false;
  await statusOf(page, title).click();
  await page.getByRole('menuitemradio', { name: status, exact: true }).click();
  return true;
};

/** For two tickets at once. */
const chooseForAll: Move = async (page, title, status) => {
  const isNew = !(await stands(page, title, status));
  for (const each of [title, 'Umbrellas']) {
    await row(page, each).hover();
    await row(page, each).getByRole('checkbox').click();
  }
  await page.getByRole('button', { name: 'Set status' }).click();
  await page.getByRole('menuitem', { name: status, exact: true }).click();
  // Those that somebody else was faster with stay selected.
  const letGo = () =>
    page.getByRole('toolbar', { name: 'Selected tickets' }).evaluateAll(([bar]) => {
      const clear = [...(bar?.querySelectorAll('button') ?? [])].at(-1);
      clear?.click();
      return !bar;
    });
  await expect.poll(letGo).toBe(true);
  return isNew;
};

async function write(page: Page, title: string, words: string, isCut: boolean) {
  await row(page, title).getByRole('button', { name: title }).click();
  await page.getByRole('textbox', { name: 'Description' }).click();
  const type = async () => {
    await page.keyboard.press('Control+End');
    await page.keyboard.type(` ${words}`);
  };
  await (isCut ? offline(page, type) : type());
  await page.getByRole('button', { name: 'Tickets', exact: true }).click();
}

/** For as long as `meanwhile` takes. */
async function offline(page: Page, meanwhile: () => Promise<unknown>) {
  const network = await page.context().newCDPSession(page);
  const cut = (isCut: boolean) =>
    network.send('Network.emulateNetworkConditions', {
      ...{ offline: isCut, latency: 0, downloadThroughput: -1, uploadThroughput: -1 },
    });
  await network.send('Network.enable');
  await cut(true);
  await meanwhile();
  await cut(false);
}

test('what many change at once stands the same in all windows, or they hear who was first', async () => {
  const backend = await newBackend();
  const { work } = backend.tables;
  const groupId = backend.channel('Repair café, March');
  const { rpc } = backend.join('eve');
  const owner = (await rpc.projects.get({ groupId }))?.coordinatorId;
  const make = (title: string, more = {}) =>
    rpc.projects.save({
      ...{ groupId, recordKey: title, version: 0, title, detail: '', status: 'open' },
      ...more,
    });
  for (const title of LAMPS) await make(title);
  const [ann, bob, cem, dea] = (await Promise.all(
    LAMPS.map(() => openTickets(backend.address)),
  )) as [Page, Page, Page, Page];
  const bots = ['Sweep', 'Paint', 'Oil'];
  await Promise.all(bots.map((title) => make(title, { detail: '- one\n- two', owner })));
  backend.misbehave({ to: 'projects.save', how: 'drop', every: 7 });
  const refused = { status: 409, code: 'RECORD_CHANGED' };
  backend.misbehave({ to: 'projects.save', how: refused, every: 5 });
  await ann.evaluate(() => {
    location.hash = location.hash.replace(/[^/]+$/, 'cards');
  });

  const ticket = (title: string) => {
    const found = work.find((each) => each.title === title);
    if (!found) throw new Error(`No ticket "${title}"`);
    return found;
  };
  const lamp = (turn: number) => LAMPS[turn % LAMPS.length] ?? '';
  /** Each moves them to where nobody else does. Gives those moves that neither stand nor were answered. */
  async function moveAll(page: Page, move: Move, ...statuses: string[]) {
    const moves: { title: string; status: string }[] = [];
    for (let turn = 0; turn < TURNS; turn++) {
      const [title, status = ''] = [lamp(turn), statuses[turn % statuses.length]];
      if (await move(page, title, status)) moves.push({ title, status });
    }
    return async () => {
      const told = await page.evaluate(() => (window as unknown as { told: string[] }).told);
      return moves.filter(({ title, status }) => {
        const { changes = [] } = ticket(title);
        const made = changes.filter(({ to }) => to && ticketStatusLabel(to) === status);
        const answered = told.filter((words) => words.includes(`“${title}”: `));
        const wanted = moves.filter((each) => each.title === title && each.status === status);
        return made.length + answered.length < wanted.length;
      });
    };
  }
  async function writeAll() {
    for (let turn = 0; turn < TURNS; turn++) {
      await write(dea, lamp(turn), `word-${turn}.`, turn % 4 === 2);
    }
  }
  const [, ...lost] = await Promise.all([
    writeAll(),
    moveAll(ann, drag, 'In progress', 'Open', 'Open'),
    moveAll(bob, choose, 'Blocked'),
    moveAll(cem, chooseForAll, 'Done'),
  ]);
  backend.behave();

  for (let turn = 0; turn < TURNS; turn++) {
    await expect.poll(() => ticket(lamp(turn)).detail).toContain(`word-${turn}.`);
  }
  for (const title of bots) await expect.poll(() => ticket(title).status).toBe('done');
  await ann.goBack();
  const stored = () =>
    work
      .filter(({ kind, group_id }) => kind === 'goal' && group_id === groupId)
      .map(({ number, status }) => `Status for REP-${number}: ${ticketStatusLabel(status)}`)
      .sort();
  for (const page of [ann, bob, cem, dea]) {
    const seen = () =>
      page
        .locator('[data-ticket-status]')
        .evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')).sort());
    await expect.poll(seen).toEqual(stored());
  }
  for (const find of lost) expect(await find()).toEqual([]);
});
