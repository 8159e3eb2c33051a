/*
 * Checks that the buttons a project shows somebody agree with what the backend allows them. openAs
 * has Bob set up a project with a bot that waits for an approval, gives Ann the rights of one
 * table row and opens the page as her. offered then gathers the names of what can be pressed, and
 * deeds maps the same names to backend calls. What isn't offered has to be refused with 403, and
 * what is offered has to succeed. A second test reads what the bots' chats say when they won't
 * answer.
 */
import { expect, test } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { button, tab } from '#src/projects/testing/open-project.ts';
import { getProject } from '#src/projects/use-project.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * One row of the table. A flag left out means a plain member of Bob's server who may ask bots, in
 * a project that Bob made and that isn't archived.
 */
type Person = {
  who: string;
  guest?: boolean;
  makes?: boolean;
  role?: 'admin' | 'moderator';
  asksBots?: boolean;
  archived?: boolean;
  /**
   * Names from deeds, joined by ', ' in the order deeds has them. The test compares the whole
   * string, so the order counts; '' means that nothing is offered.
   */
  may: string;
};

/** What Bob has begun in a server of his own, where Ann is that person. */
async function openAs({ guest, makes, role, asksBots = true, archived }: Person) {
  const { ann, bob } = await openWorkspace({ guest: !!guest });
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  // rpc speaks as Ann and bob as Bob, so this alone decides whose project it is.
  const maker = makes ? rpc : bob;
  const { groupId } = await maker.projects.create({ serverId, name: 'Boat', purpose: 'It floats' });
  // Asks anew at each call, as Bob, so that Ann's rights have no part in what the setup sees.
  const read = async () => {
    const project = await bob.projects.get({ groupId });
    if (!project) throw new Error('No project');
    return project;
  };
  const { coordinatorId: owner } = await read();
  const broom = { recordKey: 'broom', version: 0, title: 'Broom', detail: 'buy a broom' } as const;
  await bob.projects.save({ groupId, ...broom, status: 'open', owner });
  // The team's second member has to be waiting before its thread and its latest message are read
  // below: that message carries the approval that Approve and Stop are about.
  await expect.poll(async () => (await read()).team[1]?.status).toBe('waiting');
  const thread = (await read()).threads[0]?.id ?? '';
  const reply = (await bob.messages.list({ channelId: thread, limit: 1 }))?.messages[0];

  // Role, permission and archive change only now, when the bot already waits, so they can't keep
  // the setup from getting there.
  if (role) await bob.members.setRole({ serverId, memberId: ann.id, role, on: true });
  // The subject is all members of the server, not Ann alone.
  const members = { permission: 'can_ask_bots', subject: `server:${serverId}#member` } as const;
  if (!asksBots) await bob.members.revokePermission({ serverId, ...members });
  if (archived) await bob.groups.setArchived({ groupId, archived });
  openPlace({ room: serverId, channelId: groupId, thread });
  const work = page.getByRole('region', { name: 'Project work', exact: true });
  const parts = reply?.kind === 'bot' ? reply.data.parts : [];
  // With one approval in the message this is just its key, and with none it is ''. Two keys would
  // be joined by a comma and match neither.
  const key = parts.flatMap((part) => (part.type === 'approval' ? part.key : [])).join();
  const step = { messageId: reply?.id ?? '', key };
  // The backend says, as Ann, whether somebody else has to decide. The page must then show that
  // text or else the Approve button; waiting for it also makes sure that the buttons are drawn
  // before they are counted.
  const { waitingFor } = await rpc.bots.stepAccess(step);
  const decision = waitingFor ? work.getByText(`Waiting for ${waitingFor}`) : button(/^Approve/);
  await expect.element(decision).toBeVisible();
  const { channels = [] } = (await rpc.servers.get({ serverId })) ?? {};
  // A text channel that isn't a project. Ann starts a thread there, which 'Add to project' can
  // later move.
  const channelId = channels.find(({ type, bot_project }) => type === 'text' && !bot_project)?._id;
  const messageId = await rpc.messages.send({ channelId: channelId ?? '', text: 'Look' });
  const own = { channelId: channelId ?? '', thread: await rpc.threads.create({ messageId }) };
  return { serverId, groupId, step, own };
}

type Opened = Awaited<ReturnType<typeof openAs>>;

/** In an order in which each is still possible after those before it. */
const deeds = ({ serverId, groupId, step, own }: Opened) => {
  // The project's id is also the id of its channel, so renaming and deleting go through the
  // channel calls.
  const channel = { serverId, channelId: groupId };
  const ticket = {
    recordKey: 'oar',
    version: 0,
    title: 'Oar',
    detail: '',
    status: 'open',
  } as const;
  // The keys have to equal the names that offered finds, as they are matched by text. The values
  // are functions, so that nothing happens until the test calls one.
  return {
    Approve: () => rpc.bots.decide({ ...step, approve: true }),
    Stop: () => rpc.bots.stop(step),
    'New ticket': () => rpc.projects.save({ groupId, ...ticket }),
    'Add to project': () => rpc.threads.move({ threadId: own.thread, groupId }),
    'Project settings': () => rpc.projects.setGoal({ groupId, purpose: 'It sails' }),
    // Not a button: offeredBy adds this name when the field in the settings can be written in.
    Name: () => rpc.channels.rename({ ...channel, name: 'Ship' }),
    'Restart coordinator': () => rpc.groups.restartCoordinator({ groupId }),
    'Pause bot work': () => rpc.groups.setPaused({ groupId, paused: true }),
    'Resume bot work': () => rpc.groups.setPaused({ groupId, paused: false }),
    'Archive project': () => rpc.groups.setArchived({ groupId, archived: true }),
    'Bring project back': () => rpc.groups.setArchived({ groupId, archived: false }),
    'Delete project': () => rpc.channels.remove(channel),
  };
};

/**
 * Takes what is on the page at this moment without waiting, so callers first wait for something to
 * be visible. The part after a colon is dropped: 'Approve: buy a broom' gives 'Approve'.
 */
const names = (role: 'button' | 'menuitem') =>
  page
    .getByRole(role)
    .elements()
    .map((each) => (each.getAttribute('aria-label') ?? each.textContent ?? '').split(':')[0] ?? '');

/** What can be pressed in the project, and in a thread of another channel. */
async function offered({ serverId, own }: Opened): Promise<string[]> {
  // Read before anything is pressed, while the bot's thread that openAs opened is still there with
  // its Approve and Stop.
  const found = names('button');
  await press(button('Back to threads'));
  await press(tab('Tickets'));
  await expect.element(button(/^[A-Z]+-1 Broom$/)).toBeVisible();
  found.push(...names('button'));
  // Not everybody has this menu, so its absence adds nothing instead of failing.
  const menu = button('Boat, project actions');
  if (menu.query()) found.push(...(await offeredBy(menu)));
  openPlace({ room: serverId, ...own });
  await expect.element(button('Archive thread')).toBeVisible();
  return [...found, ...names('button')];
}

async function offeredBy(menu: Locator): Promise<string[]> {
  await press(menu);
  await expect.element(page.getByRole('menu')).toBeVisible();
  const found = names('menuitem');
  // Without settings there is only the menu to close. It has to be gone before the caller goes on.
  if (!found.includes('Project settings')) {
    await pressKeys('Escape');
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
    return found;
  }
  await press(page.getByRole('menuitem', { name: 'Project settings' }));
  const name = page.getByLabelText('Name', { exact: true });
  await expect.element(name).toBeVisible();
  // The field may be shown to somebody who can't change it; only one that takes input counts as
  // offered.
  if (!name.element().matches(':disabled, :read-only')) found.push('Name');
  await pressKeys('Escape');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  return found;
}

/**
 * Parts of may, each in the order of deeds. Name stands between the two, which is why they aren't
 * one string.
 */
const EDITS = 'New ticket, Add to project, Project settings';
const RUNS = 'Restart coordinator, Pause bot work, Archive project';

test.each<Person>([
  { who: 'somebody who may not ask bots', asksBots: false, may: '' },
  { who: 'a guest', guest: true, may: EDITS },
  { who: 'a member', may: `${EDITS}, ${RUNS}` },
  {
    who: 'a member, once it is archived,',
    archived: true,
    may: `${EDITS}, Restart coordinator, Resume bot work, Bring project back`,
  },
  { who: 'its maker', makes: true, may: `${EDITS}, Name, ${RUNS}` },
  { who: 'a moderator', role: 'moderator', may: `Stop, ${EDITS}, ${RUNS}` },
  {
    who: 'an admin',
    role: 'admin',
    may: `Approve, Stop, ${EDITS}, Name, ${RUNS}, Delete project`,
  },
])('$who finds in a project what the backend lets them do, and nothing else', async (person) => {
  const project = await openAs(person);
  const all = Object.entries(deeds(project));
  const found = await offered(project);
  // Filtered from all, so the names keep the order of deeds, whatever order the page shows them
  // in.
  const may = all.filter(([name]) => found.includes(name));
  expect(may.map(([name]) => name).join(', ')).toBe(person.may);

  const others = all.filter((deed) => !may.includes(deed));
  // The refused ones go first, while the project is still as it was set up. Of Pause and Resume,
  // and of Archive and Bring, one is shown at a time: a member is offered 'Pause bot work', so
  // 'Resume bot work' isn't tried. A guest is offered neither, so all four have to be refused.
  for (const [name, act] of others) {
    // Or the other way is offered.
    const isOpposite =
      /^(Pause|Resume|Archive|Bring)/.test(name) && person.may.includes('bot work');
    if (!isOpposite) await expect(act(), name).rejects.toMatchObject({ status: 403 });
  }
  // One after the other, since each changes the project for the next; a single refusal fails the
  // test.
  for (const [, act] of may) await act();
});

test.each([
  { who: 'who may not ask bots', asksBots: false, told: "won't answer you here" },
  { who: 'who writes to bots that rest', asksBots: true, told: "won't answer you now" },
])('$who hears why they say nothing', async ({ told, ...person }) => {
  // openAs doesn't read may; it is given only because the type asks for it.
  const { groupId } = await openAs({ ...person, may: '' });
  if (person.asksBots) await rpc.groups.setPaused({ groupId, paused: true });
  // The page has to know of the pause before anything is written. One flag serves both rows: bots
  // that may be asked are paused here, the others aren't.
  await expect.poll(() => getProject(groupId).data?.paused).toBe(person.asksBots);
  for (const [name, bot] of [
    ['Message the coordinator', 'Heron'],
    [/^Reply in thread/, 'Ink'],
  ] as const) {
    // Both fields are on the page at once, as openAs opened the thread beside the project's chat.
    await press(page.getByRole('textbox', { name }));
    await type('What is next?');
    await pressKeys('Enter');
    await expect.element(page.getByText(`${bot} ${told}`)).toBeVisible();
  }
});
