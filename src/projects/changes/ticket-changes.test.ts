/*
 * Tests changing, taking back and making tickets through several windows on one local backend.
 * `openWindows` gives each person a page, ticket changes and a `makeTicket` of their own, so a
 * window learns of the others only through the backend. `tickets` lays a window's own changes over
 * its answers, as the app does, and so shows them before they are saved. What other windows did is
 * polled for, because it arrives later.
 */
import { expect, onTestFinished, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { ProjectRecord } from '#backend/records/project.ts';
import { createQuickClock } from '#realtime/testing/quick-clock.ts';
import { createNewTicket } from '#src/projects/changes/new-ticket.ts';
import { createTicketChanges } from '#src/projects/changes/ticket-changes.ts';
import { ticketSources } from '#src/projects/changes/ticket-sources.ts';
import { openPage } from '#src/testing/open-page.ts';

/** Windows of several people on one project. */
async function openWindows(...names: string[]) {
  const backend = await newBackend();
  const groupId = backend.channel('Repair café, March');
  const open = async (name: string) => {
    const person = backend.join(name);
    const page = openPage(person.address);
    // What was read before is forgotten once it is known who reads.
    await page.session.settled();
    const sources = ticketSources(page);
    const changes = createTicketChanges({
      ...sources,
      nameOf: (_, id) => backend.tables.accounts.get(id)?.name ?? id,
      clock: createQuickClock(20),
    });
    const project = page.live.query('projects.get', { groupId });
    onTestFinished(project.subscribe(() => {}));
    const tickets = () =>
      (project.getSnapshot().data?.records ?? [])
        .filter(({ kind }) => kind === 'goal')
        .map(changes.lay);
    // The cast hides that nothing may be found: a ticket that was renamed is undefined under its
    // old title.
    const ticket = (title: string) => tickets().find((one) => one.title === title) as ProjectRecord;
    const makeTicket = createNewTicket({ ...sources, me: () => person.id });
    return { ...person, page, changes, tickets, ticket, makeTicket };
  };
  const windows = await Promise.all(names.map(open));
  for (const { tickets } of windows) await expect.poll(() => tickets().length).toBe(30);
  return { backend, groupId, windows };
}

test('changes of other fields stand beside each other, and the first of one field wins', async () => {
  const { groupId, windows } = await openWindows('ann', 'ben', 'cem');
  const [ann, ben, cem] = windows;
  if (!ann || !ben || !cem) throw new Error('Nobody');
  // All three windows start from this one reading, so for the later ones it is out of date on
  // purpose.
  const seen = { groupId, ticket: ann.ticket('Umbrellas') };

  const moves = ann.changes.change(seen, { status: 'done' });
  // Holds without waiting, since `change` lays its wish over the ticket before it returns.
  expect(ann.ticket('Umbrellas').status).toBe('done');
  await Promise.all([moves, ben.changes.change(seen, { detail: 'Twelve by now' })]);
  await expect
    .poll(() => ann.ticket('Umbrellas'))
    .toMatchObject({
      status: 'done',
      detail: 'Twelve by now',
    });

  // The person saw `open`, wants `blocked` and finds `done`, so the status clashes, while nobody
  // has touched the title. The title is saved and the change fails all the same. The message still
  // says Umbrellas because it is made from the record as it was before that save.
  const late = cem.changes.change(seen, { title: 'Brollies', status: 'blocked' });
  await expect(late).rejects.toThrow('“Umbrellas”: ann moved it to Done first.');
  await expect.poll(() => ann.ticket('Brollies')).toMatchObject({ status: 'done' });
});

test('taking a change back leaves alone what others have changed since', async () => {
  const { groupId, windows } = await openWindows('ann', 'ben');
  const [ann, ben] = windows;
  if (!ann || !ben) throw new Error('Nobody');
  const ticket = ann.ticket('Umbrellas');
  const changed = await ann.changes.change(
    { groupId, ticket },
    { status: 'blocked', owner: ann.id },
  );
  // Begins from the ticket as ann saved it, so ben changes an owner that he has seen and doesn't
  // clash.
  await ben.changes.change({ groupId, ticket: changed.ticket }, { owner: ben.id });
  // Only the status still stands as ann left it. The owner drops out, either at once or when the
  // newer version turns up during the save, and a take-back doesn't fail over that.
  await ann.changes.takeBack(changed);
  await expect.poll(() => ben.ticket('Umbrellas')).toMatchObject({ status: 'open', owner: ben.id });
});

test('what waits for its turn isn’t saved as that of whoever signs in next', async () => {
  const { groupId, windows, backend } = await openWindows('ann');
  const [ann] = windows;
  if (!ann) throw new Error('Nobody');
  const all = ann.tickets().filter(({ status }) => status !== 'done');
  // Four requests run at a time and the rest wait for a lane, so most saves haven't been sent when
  // `forget` is called.
  const saves = all.map((ticket) => ann.changes.change({ groupId, ticket }, { status: 'done' }));
  await saves[0];
  // Replaces the map of held tickets. A save that gets its lane afterwards no longer finds its own
  // entry and throws, while those already sent run to their end.
  ann.changes.forget();
  const ends = await Promise.allSettled(saves);
  const isDone = ({ id }: ProjectRecord) => backend.tables.work.get(id)?.status === 'done';
  // Each promise must tell the truth about its row: fulfilled where the backend has it done,
  // rejected where it was never saved.
  expect(ends.map(({ status }) => status === 'fulfilled')).toEqual(all.map(isDone));
  expect(all.filter(isDone).length).toBeLessThan(all.length / 2);
});

test('no change and no new ticket gets lost or doubled, however answers come', async () => {
  const { backend, groupId, windows } = await openWindows('ann', 'ben', 'cem');
  await backend.misbehave({ to: 'projects.save', how: 'drop', every: 4 });
  await Promise.all(
    windows.map(async ({ makeTicket, name: detail }) => {
      // Counts only the tries that were answered. Trying again with the same title and description
      // lets `makeTicket` find the one that a lost try may have made.
      for (let made = 0; made < 3; ) {
        const glue = makeTicket({ groupId, title: 'Glue', detail, status: 'open' });
        // Whoever is told that it failed tries again.
        made += await glue.then(
          () => 1,
          () => 0,
        );
      }
    }),
  );
  const refused = { status: 409, code: 'RECORD_CHANGED' };
  await backend.misbehave({ to: 'projects.save', how: refused, every: 7 });
  const statuses = ['open', 'in_progress', 'blocked', 'done'];

  const failures: string[] = [];
  // Three windows begin 60 changes each without waiting, 180 on just 12 tickets, so they queue up
  // behind one another. Turn 5 of window 1 takes ticket 36 % 12 = 0 and, being odd, sets a status;
  // even turns write a description.
  const work = windows.flatMap(({ changes, tickets, name }, index) =>
    Array.from({ length: 60 }, async (_, turn) => {
      const ticket = tickets()[(turn * 7 + index) % 12] as ProjectRecord;
      const status = statuses[(turn + index) % 4] ?? 'open';
      await changes
        .change({ groupId, ticket }, turn % 2 ? { status } : { detail: `${name} ${turn}` })
        .catch((failure) => failures.push(String(failure.message)));
    }),
  );
  await Promise.all(work);
  backend.behave();

  // Whoever comes second hears who was first; nothing else went wrong.
  for (const failure of failures) expect(failure).toMatch(/(?:ann|ben|cem) .* first\.$/);
  const [first] = windows;
  const glue = () => first?.tickets().filter(({ title }) => title === 'Glue').length;
  // Three people with three tickets each make nine: fewer would mean a lost one, more a doubled
  // one.
  await expect.poll(glue).toBe(9);
  const stored = backend.tables.work;
  for (const { tickets } of windows) {
    const differing = () =>
      tickets().filter(({ id, status, detail }) => {
        const row = stored.get(id);
        return row?.status !== status || row.detail !== detail;
      });
    await expect.poll(differing).toEqual([]);
  }
});
