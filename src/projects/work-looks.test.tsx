/*
 * Runs three tickets against a real local backend and checks that the ticket's row, its page and
 * its card tell the same state, without a browser. toldOf boils the three views down to one string
 * per ticket, and the test polls it after each step. At the end the backend's folder is copied
 * while work is under way, and a second backend started on the copy has to show the same states
 * and carry the work on.
 */
import { cpSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, onTestFinished, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { createRpc } from '#realtime/rpc.ts';
import { cardLook } from '#storybook/src/components/app/project/board/card-look.ts';
import { ticketLooks } from '#storybook/src/components/app/project/tickets/ticket-look.ts';
import { TicketWork } from '#storybook/src/components/app/project/tickets/ticket-work.tsx';
import { boardCards } from '#storybook/src/lib/project-work/board-cards.ts';

type Rpc = ReturnType<typeof createRpc>;
type State = 'working' | 'waiting' | 'error' | 'rests';

const JOBS = {
  works: '- sweep\n'.repeat(400),
  asks: '- red or blue?',
  fails: '- fail',
};

/**
 * Finds the state by words in the page's markup. The first match in this order wins, and a page
 * with none of them counts as "rests".
 */
const PAGE: [words: string, state: State][] = [
  ['is working', 'working'],
  ['is waiting for you', 'waiting'],
  ['stopped on an error', 'error'],
];

const nothing = () => {};

/** How the work on each ticket stands, as its row and board, its page, and its card tell it. */
async function toldOf({ projects, servers }: Rpc, groupId: string) {
  // Throws while the project, a ticket or its card is still missing. Within expect.poll that only
  // leads to another try, until the time is up.
  const project = await projects.get({ groupId });
  const [server] = await servers.list();
  const groups = await projects.board({ serverId: server?._id ?? '' });
  if (!project) throw new Error('No project');
  // The project is spread last, so its own fields win over the empty defaults before it.
  const lookOf = ticketLooks({ refs: {}, assignees: [], tagCatalog: undefined, ...project });
  const cards = boardCards(groups);

  return Object.keys(JOBS).map((title) => {
    const ticket = project.records.find((record) => record.title === title);
    const card = cards.find(({ id }) => id === ticket?.id);
    if (!ticket || !card) throw new Error(`No "${title}"`);
    // Rendered to a plain string, so effects don't run and the handlers are never called. They are
    // there because the component takes them.
    const page = renderToStaticMarkup(
      <TicketWork
        project={project}
        ticket={ticket}
        answerTo={() => null}
        onSelect={nothing}
        onOpenChat={nothing}
      />,
    );
    // Questions are asked about before work below, so a card that has both counts as "waiting".
    const { questions, working } = cardLook(card, false);
    // The order is row, page, card. The failing ticket gives "error,error,rests", since its card
    // has no word for an error.
    return [
      lookOf(ticket).bot?.state ?? 'rests',
      PAGE.find(([words]) => page.includes(words))?.[1] ?? 'rests',
      questions ? 'waiting' : working ? 'working' : 'rests',
    ].join();
  });
}

const WORKING = 'working,working,working';
const WAITING = 'waiting,waiting,waiting';
/** A card tells of questions and of work under way alone. */
const FAILED = 'error,error,rests';
const RESTS = 'rests,rests,rests';
/**
 * One string per job, in the order of JOBS: works, asks, fails.
 */
const AT_WORK = [WORKING, WAITING, FAILED];

test('list, page and card say the same of the work on a ticket, whatever is done to it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-work-'));
  // Lies beside the first folder and not inside it, so the recursive copy can't run into itself.
  const left = `${folder}-left`;
  // Registered before the second folder exists, so both go away even if the test fails early. With
  // force, a path that isn't there is no error.
  onTestFinished(async () => {
    for (const path of [folder, left]) await rm(path, { recursive: true, force: true });
  });
  const backend = await newBackend({ folder });
  const groupId = backend.channel('Repair café, March');
  const { rpc } = backend.join('ann');
  const owner = (await rpc.projects.get({ groupId }))?.coordinatorId;

  async function setAll(status: 'open' | 'done') {
    const records = (await rpc.projects.get({ groupId }))?.records ?? [];
    for (const [title, detail] of Object.entries(JOBS)) {
      // A ticket that isn't there yet gets its title as key and version 0, which creates it. Later
      // calls pass the key and version just read, so the same function also updates: "asked"
      // creates the three, "done" and "undone" change them.
      const { key = title, version = 0 } = records.find((record) => record.title === title) ?? {};
      await rpc.projects.save({ groupId, recordKey: key, version, title, detail, status, owner });
    }
  }

  // The steps build on each other. Pausing stops only the busy ticket, from "working" to "rests",
  // while the question and the error stay as they were.
  const steps: [name: string, act: () => Promise<unknown>, told: string[]][] = [
    ['asked', () => setAll('open'), AT_WORK],
    ['paused', () => rpc.groups.setPaused({ groupId, paused: true }), [RESTS, WAITING, FAILED]],
    ['resumed', () => rpc.groups.setPaused({ groupId, paused: false }), AT_WORK],
    ['done', () => setAll('done'), [RESTS, RESTS, RESTS]],
    ['undone', () => setAll('open'), AT_WORK],
  ];
  for (const [name, act, told] of steps) {
    await act();
    await expect.poll(() => toldOf(rpc, groupId), { message: name }).toEqual(told);
  }

  // The process ends at once, in the middle of the work.
  cpSync(folder, left, { recursive: true });
  const next = await newBackend({ folder: left });
  const { rpc: later } = next.join('bob');
  // Nothing is saved anew here: all three states have to come from the copied folder.
  await expect.poll(() => toldOf(later, groupId)).toEqual(AT_WORK);
  // And it does go on.
  const swept = async () => {
    const project = await later.projects.get({ groupId });
    // Until the bot with this task shows up in the team, the list is empty and the count is 0.
    const steps = project?.team.find(({ task }) => task === 'works')?.steps ?? [];
    return steps.filter(({ status }) => status === 'done').length;
  };
  // Growth is enough, as finishing all 400 items would take needlessly long. If 7 steps are done
  // at this reading, the poll ends at 8 or more.
  const before = await swept();
  await expect.poll(swept).toBeGreaterThan(before);
});
