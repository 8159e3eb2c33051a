/** A project to show widgets with. */
import type {
  CardGroup,
  Project,
  ProjectBot,
  ProjectRecord,
  ProjectThread,
} from '#backend/records/project.ts';
import type { Assignee } from '#storybook/src/lib/tickets/assignee.ts';
import { ticketRefs } from '#storybook/src/lib/tickets/refs.ts';
import { maud, priya, tomasz } from '#storybook/widgets/people.ts';

/**
 * A fixed moment, so the records look the same on every run. Months count from zero in `Date.UTC`,
 * so 2 is March.
 */
const MARCH = Date.UTC(2026, 2, 4, 9);
/**
 * A day is 86,400,000 milliseconds; `day(2)` is two of them after the start.
 */
const day = (count: number) => MARCH + count * 86_400_000;

/**
 * Shared by all calls of `record` in this module. Generated ids and times therefore depend on the
 * order of the calls: a record put in between shifts all that come later.
 */
let made = 0;

/**
 * Fills in whatever a record leaves out. The given fields are spread last, so they replace any
 * default, also the derived key and time.
 */
function record(fields: Partial<ProjectRecord> & { title: string }): ProjectRecord {
  made++;
  // The count goes up even when an id is given. "booking" is the fourth record, so the photo after
  // it becomes "record-5".
  const id = fields.id ?? `record-${made}`;
  // The key turns each run of other characters into one dash: "Ask the bakery for cake, again"
  // becomes "ask-the-bakery-for-cake-again". Without a time of its own, a record gets one minute
  // per count, so the sixth is six minutes after the start and no two default times are equal.
  return {
    id,
    key: fields.title.toLowerCase().replaceAll(/\W+/g, '-'),
    version: 1,
    kind: 'goal',
    detail: '',
    status: 'open',
    by: 'maud',
    at: day(0) + made * 60_000,
    reviews: [],
    responses: [],
    ...fields,
  };
}

/**
 * Covers the statuses open, in progress, blocked, done and parked. "booking" has a fixed id
 * because others point at it: the photo as its parent, a thread as its card, and the records below
 * as their goal. Owners are ids from `team` or of people in `assignees`. The last one has no
 * number, and a title without a space.
 */
export const tickets: ProjectRecord[] = [
  record({ title: 'Ask the bakery for cake, again', number: 21, owner: 'priya', at: day(2) }),
  record({ title: 'Second soldering station', number: 19, tags: ['money'], at: day(1) }),
  record({ title: 'Somebody who mends umbrellas', number: 18, at: day(1) }),
  record({
    id: 'booking',
    title: 'Booking page asks what is broken',
    detail:
      'Last time half of the queue had come with something that **nobody here** can mend.\n\n- What it is\n- Maker and type, if there is a plate',
    number: 14,
    status: 'in_progress',
    owner: 'ink',
    at: day(1),
    changes: [
      { field: 'status', to: 'in_progress', by: 'ink', at: day(2) },
      { field: 'owner', to: 'ink', by: 'maud', at: day(1) },
    ],
  }),
  record({
    title: 'A photo of the broken thing',
    number: 20,
    status: 'in_progress',
    parentId: 'booking',
    owner: 'priya',
    at: day(1),
  }),
  record({ title: 'Parts we need in stock', number: 12, status: 'in_progress', owner: 'cog' }),
  record({
    title: 'Extension leads for all tables',
    number: 9,
    status: 'blocked',
    tags: ['money'],
  }),
  record({
    title: 'Tell the neighbours about the noise',
    number: 16,
    status: 'done',
    owner: 'maud',
  }),
  record({ title: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk', status: 'parked' }),
];

/**
 * Records that are not goals: a decision, a pull request and a failed validation, all tied to
 * "booking" through `goalId`. They are kept apart because `tickets` is also used alone.
 */
const others: ProjectRecord[] = [
  record({
    id: 'question',
    kind: 'decision',
    title: 'How many repairs can one afternoon take?',
    detail: 'Last time 31 people came, and nine went home with what they had brought.',
    status: 'pending',
    goalId: 'booking',
    by: 'ink',
    responses: [{ by: 'maud', by_name: 'Maud Okafor', text: 'Let me ask Tomasz.', at: day(2) }],
  }),
  record({
    id: 'pull',
    kind: 'pull_request',
    title: 'Ask what is broken before a time is booked',
    detail: 'Adds a field and a picture.',
    url: 'https://github.com/harbour-lane/repair/pull/12',
    status: 'open',
    goalId: 'booking',
    by: 'ink',
    evidence: 'All 14 tests pass.',
    reviews: [{ by: 'cog', status: 'passed', evidence: 'Tried it on an old phone.', at: day(2) }],
  }),
  record({
    kind: 'validation',
    title: 'Works on an old phone',
    status: 'failed',
    goalId: 'booking',
    by: 'cog',
  }),
];

/**
 * Only id and name are required; the rest defaults to an idle bot with nothing to say.
 */
const bot = (fields: Partial<ProjectBot> & { id: string; name: string }): ProjectBot => ({
  status: 'idle',
  task: '',
  doing: '',
  role: '',
  lastSaid: '',
  canEditModel: true,
  threadUrl: 'plenora://channels/s/c',
  ...fields,
});

/**
 * One bot each that is idle, waiting and working. Their `threadId` has to match an id in
 * `threads`, and their ids match the owners of tickets. The first has neither thread nor steps, to
 * show a bot without them.
 */
export const team: ProjectBot[] = [
  bot({ id: 'wren', name: 'Wren' }),
  bot({
    id: 'ink',
    name: 'Ink',
    status: 'waiting',
    threadId: 'booking-thread',
    lastSaid: 'One number is missing before I can lay out the times.',
    steps: [
      { text: 'Ask what people bring', status: 'done' },
      { text: 'Lay out the times', status: 'active' },
      { text: 'Try it on an old phone', status: 'pending' },
    ],
  }),
  bot({
    id: 'cog',
    name: 'Cog',
    status: 'working',
    task: 'Counting fuses',
    threadId: 'parts-thread',
    lastSaid: 'Counting fuses, belts and heating wire',
    steps: [
      { text: 'Count', status: 'done' },
      { text: 'Order', status: 'active' },
    ],
  }),
];

/**
 * Defaults to a thread that is read, not pinned and not archived, last active two days after the
 * start.
 */
const thread = (id: string, name: string, fields: Partial<ProjectThread> = {}): ProjectThread => ({
  id,
  name,
  url: 'plenora://channels/s/c',
  parentId: 'repair',
  archived: false,
  unread: false,
  pinned: false,
  lastAt: day(2),
  ...fields,
});

/**
 * One unread thread with a card and files, one plain, one archived. The second takes its time from
 * the clock when the module loads, the only time here that isn't fixed.
 */
const threads: ProjectThread[] = [
  thread('booking-thread', 'Ink: Booking page asks what is broken', {
    unread: true,
    card: 'booking',
    files: 2,
  }),
  thread('parts-thread', 'Cog: Parts we need in stock', { lastAt: Date.now() }),
  thread('guests-thread', 'Who came last time', { archived: true }),
];

/**
 * `Pick` limits this to the fields listed, so it is not a whole `Project`. The id in the tag
 * catalog has to match the "money" that tickets carry in `tags`.
 */
export const project: Pick<
  Project,
  'records' | 'team' | 'threads' | 'paused' | 'canEdit' | 'initialized' | 'tagCatalog'
> = {
  records: [...tickets, ...others],
  team,
  threads,
  paused: false,
  canEdit: true,
  initialized: true,
  tagCatalog: { version: 1, tags: [{ id: 'money', label: 'Money', retired: false }] },
};

/**
 * Built from the tickets alone; the decision, the pull request and the validation are not passed
 * in.
 */
export const refs = Object.fromEntries(ticketRefs(tickets, 'Repair café'));

/**
 * The first group spreads `project`, and so shares its very arrays: changing one in place would
 * show in both. The second is the loose one, with an empty name, no team and no threads. Its
 * record is made last, as the thirteenth, and gets the id "record-13".
 */
export const groups: CardGroup[] = [
  {
    ...project,
    groupId: 'repair',
    name: 'Repair café, March',
    url: '',
    loose: false,
    canEdit: true,
  },
  {
    groupId: 'loose',
    name: '',
    url: '',
    loose: true,
    canEdit: true,
    paused: false,
    team: [],
    threads: [],
    records: [record({ title: 'Sharpen the loan chisels before spring', at: day(3) })],
  },
];

/**
 * People are written out; bots are derived from `team`, so a new bot appears here by itself. A
 * bot's id is also the seed of its look, and the ids are those used as `owner` in the tickets.
 */
export const assignees: Assignee[] = [
  { id: 'maud', name: 'Maud Okafor', kind: 'human', member: maud },
  { id: 'priya', name: 'Priya Raman', kind: 'human', member: priya },
  { id: 'tomasz', name: 'Tomasz Wójcik', kind: 'human', member: tomasz },
  ...team.map(
    ({ id, name }): Assignee => ({
      id,
      name,
      kind: 'bot',
      member: { name, bot: true, seed: id },
    }),
  ),
];
