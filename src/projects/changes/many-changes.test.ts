/*
 * Runs four windows and three bot jobs against one local backend while saves are dropped or
 * refused and one window goes offline. Each window has its own page and its own ticket changes, so
 * they meet only in the backend. Each change ends up in `stands` or in `told`, and once all turns
 * are over these two are held against the stored rows. At the end the windows must show the same
 * goals as the backend.
 */
import { expect, onTestFinished, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { ProjectRecord } from '#backend/records/project.ts';
import { createQuickClock } from '#realtime/testing/quick-clock.ts';
import {
  type Changed,
  createTicketChanges,
  type TicketField,
  type TicketFields,
} from '#src/projects/changes/ticket-changes.ts';
import { ticketSources } from '#src/projects/changes/ticket-sources.ts';
import { openPage } from '#src/testing/open-page.ts';

const CARDS = 300;
const TURNS = 60;
const STATUSES = ['open', 'in_progress', 'blocked', 'done'];

test('four windows and three bots change 300 cards, and all of it stands or was told', async () => {
  const backend = await newBackend();
  const { work } = backend.tables;
  const groupId = backend.channel('Repair café, March');
  const [model] = work.filter(({ title }) => title === 'Umbrellas');
  if (!model) throw new Error('No card');
  // Counting starts at the rows that are there already, so the table is filled up to 300 and the
  // new ids and keys differ from one another. Row 40 becomes `card-40` with number 1040.
  for (let index = work.size; index < CARDS; index++) {
    const own = { id: `card-${index}`, key: `card-${index}`, title: `Card ${index}` };
    work.set(own.id, { ...model, ...own, number: 1_000 + index });
  }

  // Has to be taken before the first change: the check at the end looks up here what a field held
  // at the start.
  const first = new Map(work);

  let offline = false;
  const clock = createQuickClock(20);
  const windows = ['ann', 'ben', 'cem', 'dea'].map((name, index) => {
    const person = backend.join(name);
    const cut = async (url: string, options?: RequestInit) => {
      if (offline) throw new TypeError('fetch failed');
      return fetch(url, options);
    };
    // Only the fourth window, `dea`, goes through `cut`; the flag `offline` doesn't touch the
    // other three.
    const page = openPage(person.address, index === 3 ? { fetch: cut } : {});
    const changes = createTicketChanges({
      ...ticketSources(page),
      nameOf: (_, id) => backend.tables.accounts.get(id)?.name ?? 'A bot',
      clock,
    });
    const query = page.live.query('projects.get', { groupId });
    onTestFinished(query.subscribe(() => {}));
    const tickets = () =>
      (query.getSnapshot().data?.records ?? [])
        .filter(({ kind }) => kind === 'goal')
        .map(changes.lay);
    return { person, page, changes, tickets, index };
  });
  // The turns pick among the first 90 tickets, so a list that is still loading would give them
  // undefined.
  for (const { page, tickets } of windows) {
    await page.session.settled();
    await expect.poll(() => tickets().length).toBeGreaterThan(200);
  }

  // Three bots work on cards of their own, which people move as well.
  const { rpc } = backend.join('eve');
  const owner = (await rpc.projects.get({ groupId }))?.coordinatorId;
  const jobs = await Promise.all(
    ['Sweep', 'Paint', 'Oil'].map((title) => {
      const detail = '- one\n- two\n- three';
      const card = { groupId, recordKey: title, version: 0, title, detail, owner } as const;
      return rpc.projects.save({ ...card, status: 'open' });
    }),
  );

  await backend.misbehave({ to: 'projects.save', how: 'drop', every: 9 });
  const refused = { status: 409, code: 'RECORD_CHANGED' };
  // This is the code that `carryOut` takes for an outdated version: it reads the ticket again and
  // saves on top of that, so the person shouldn't hear of it.
  await backend.misbehave({ to: 'projects.save', how: refused, every: 11 });

  const stands: { by: string; changed: Changed }[] = [];
  const told: string[] = [];
  await Promise.all(
    windows.map(async ({ person, changes, tickets, index }) => {
      // Takes both endings, so a clash in one window is written down and doesn't end the
      // `Promise.all` for the others.
      const note = (change: Promise<Changed>) =>
        change.then(
          (changed) => void stands.push({ by: person.id, changed }),
          (failure) => void told.push(failure.message),
        );
      for (let turn = 0; turn < TURNS; turn++) {
        // Happens at turns 10, 30 and 50. The pauses in `readAgain` add up to 1 + 2 + 4 + 8 + 15 =
        // 30 seconds on the same clock, longer than the ten of the cut.
        if (index === 3 && turn % 20 === 10) {
          offline = true;
          // Ten seconds, as this window's time goes.
          clock.after(10_000, () => {
            offline = false;
          });
        }
        const all = tickets();
        // Spreads the turns, yet lets windows meet on the same cards. Turn 3 of window 2 starts at
        // 111 + 22 = 133, which is card 43, and higher steps take the cards after it.
        const pick = (step: number) => all[(turn * 37 + index * 11 + step) % 90] as ProjectRecord;
        const change: Partial<TicketFields> =
          turn % 3 === 0
            ? { status: STATUSES[(turn + index) % 4] ?? 'open' }
            : turn % 3 === 1
              ? { owner: turn % 2 ? person.id : null }
              : { detail: `${person.name} ${turn}` };
        // Every fifth turn changes eight neighbouring cards at once, the others just one.
        const many = Array.from({ length: turn % 5 ? 1 : 8 }, (_, step) => pick(step));
        const made = many.map((ticket) => changes.change({ groupId, ticket }, change));
        await Promise.all(made.map(note));
        if (turn % 10) continue;
        // Some of it is taken back.
        for (const one of await Promise.allSettled(made)) {
          // What failed has nothing to take back. A take-back is noted like any change, with the
          // earlier values as its `after`, and without those fields that somebody else has changed
          // since.
          if (one.status === 'fulfilled') await note(changes.takeBack(one.value));
        }
      }
    }),
  );
  backend.behave();

  // Only the words of `tellClash` will do. A lost answer or an outdated version that reached the
  // person would have another message and fail here.
  for (const message of told) expect(message).toMatch(/^“.+”: .+ first\.$/);
  // A window makes 12 × 8 + 48 = 144 changes and at most 6 × 8 = 48 take-backs, so four windows
  // can note 768 at the most. The bound keeps the checks below from passing on a nearly empty
  // list.
  expect(stands.length).toBeGreaterThan(400);
  for (const { by, changed } of stands) {
    const { changes = [] } = work.get(changed.ticket.id) ?? {};
    for (const [field, value] of Object.entries(changed.after)) {
      // What is so already is noted for nobody: at first, or once somebody else has wanted the same.
      const isNoted = (one: (typeof changes)[number]) =>
        one.field === field && (field === 'detail' ? one.by === by : (one.to ?? null) === value);
      const was = first.get(changed.ticket.id)?.[field as TicketField] ?? null;
      // A value that was there from the start needs no note. Otherwise the row's changes must hold
      // it: a status or owner by its value, a description by who wrote it.
      expect(
        was === value || changes.some(isNoted),
        `${changed.ticket.title}: ${field} ${value}`,
      ).toBe(true);
    }
  }

  const isDone = ({ id }: ProjectRecord) => work.get(id)?.status === 'done';
  await expect.poll(() => jobs.every(isDone)).toBe(true);
  const goals = work.filter(({ kind, group_id }) => kind === 'goal' && group_id === groupId);
  expect(new Set(goals.map(({ key }) => key)).size).toBe(goals.length);
  // Versions are compared too, so a window with the right fields from an older row doesn't pass.
  // Sorting takes the order of the lists out of it.
  const line = (card: ProjectRecord) =>
    [card.key, card.version, card.status, card.owner, card.detail].join();
  const stored = goals.map(line).sort();
  for (const { tickets } of windows)
    await expect.poll(() => tickets().map(line).sort()).toEqual(stored);
});
