/** What the workshop's projects hold from the start. */
import type { Resident } from '#backend/local/community/people.ts';
import type { ProjectRecord } from '#backend/records/project.ts';

/**
 * A ticket as plain data. Only `title` and `ago` are required. Tickets have no ids here and refer
 * to each other by title, and times are relative, so the lists don't age.
 */
export type FirstTicket = {
  /**
   * Serves as the key too. `part` and the `started` lists in `SAID` repeat it word for word, and
   * since they are plain strings, the compiler won't notice when a renamed title is left behind
   * there.
   */
  title: string;
  /**
   * Where a bot works on the ticket, the lines that begin with "- " are its steps, which `done`
   * counts. A sentence before them, as in the booking page ticket, is not a step.
   */
  detail?: string;
  /**
   * The lists use 'in_progress', 'done' and 'blocked', and leave it out for tickets that nobody
   * has moved. Any string compiles, so a misspelt one goes unnoticed.
   */
  status?: string;
  owner?: Resident;
  /**
   * Keys of `TAGS`, not the labels: 'words', not 'Words'. The type doesn't check this.
   */
  tags?: string[];
  /** The title of the ticket that it is a part of. */
  part?: string;
  /** Hours ago. */
  ago: number;
  /** Who moved it to where it is. */
  moved?: Resident;
  /**
   * In these lists, a ticket with a bot has no `owner`: it is in the hands of one or the other.
   */
  bot?: FirstWorker;
};

export type FirstWorker = {
  name: string;
  /** How many of the ticket's lines are done. */
  done: number;
  /**
   * The order tells a story. Ledger gives its count first and then says that a number is missing,
   * which leads to the question in `asks`.
   */
  said: string[];
  /** What went wrong in its last turn. */
  failed?: string;
  /**
   * Set for Pebble alone, whose ticket is done with both of its steps.
   */
  archived?: boolean;
  /**
   * `recommended` is a position in `choices`, counted from 0, and `consequences` runs alongside
   * `choices`, one for each. Ledger's 0 means '24, booked ahead', which goes with 'Two an hour at
   * each table'. Reordering one list means reordering the other and adjusting the number. As 0 is
   * a valid choice, a check for a recommendation has to compare with undefined.
   */
  asks?: Pick<ProjectRecord, 'title' | 'detail'> &
    Partial<Pick<ProjectRecord, 'choices' | 'recommended' | 'consequences'>>;
  /** Files that it shared, by their names. */
  files?: Record<string, string>;
  /** What it reported, and what others said of it. */
  reports?: (Pick<ProjectRecord, 'kind' | 'title' | 'status'> &
    Partial<Pick<ProjectRecord, 'detail' | 'evidence' | 'revision'>> & { passed?: boolean })[];
};

/**
 * The month is also in the poster text among Ink's files, so the two change together.
 */
export const FIRST_PROJECT = 'Repair café, March';

/**
 * The keys are what tickets carry in `tags`, and the values are the labels. Renaming a key means
 * changing each ticket that uses it, while a label can change freely.
 */
export const TAGS = {
  space: 'Space',
  tools: 'Tools',
  words: 'Words',
  food: 'Food',
};

/**
 * The texts agree with each other, so a number changed in one place needs changing in the others.
 * Ledger's things from last time add up to 31 (11 + 6 + 5 + 4 + 3 + 2), Pebble counts 31 guests
 * and 22 repairs, and 31 - 22 gives the nine who went home with what they had brought. The ages
 * fit the chat in `SAID`: the request is 71 hours old and the booking page 70. A ticket with a
 * `part` stands after the one it names. The list as a whole isn't sorted by age.
 */
export const REPAIR_CAFE: FirstTicket[] = [
  {
    title: 'Booking page asks what is broken',
    detail: [
      'Whoever books says what they bring, so that the right person sits at the right table.',
      '- List what came last time',
      '- Write the three questions',
      '- Lay out the times',
      '- Try it with Amara',
    ].join('\n'),
    status: 'in_progress',
    tags: ['words'],
    ago: 70,
    moved: 'ines',
    bot: {
      name: 'Ledger',
      done: 2,
      said: [
        'Last time: 11 lamps, 6 kettles, 5 toasters, 4 radios, 3 bicycles and 2 things that nobody could name.',
        'One number is missing before I can lay out the times.',
      ],
      asks: {
        title: 'How many repairs can one afternoon take?',
        detail: 'Last time 31 people came, and nine went home with what they had brought.',
        choices: ['24, booked ahead', '16 booked, the rest by queue', 'No limit'],
        recommended: 0,
        consequences: [
          'Two an hour at each table. Whoever comes without a time waits.',
          "Room for neighbours who don't book online.",
          'As last time.',
        ],
      },
    },
  },
  {
    title: 'Poster for the tram stop',
    detail: '- Find out which size they take\n- Write the words\n- Draw the lamp',
    status: 'done',
    tags: ['words'],
    ago: 66,
    moved: 'amara',
    bot: {
      name: 'Ink',
      done: 3,
      said: ['The tram people take A3 only.', 'A3 with the lamp. Say yes and twelve are printed.'],
      files: {
        'poster-words.md': '# Repair café\n\nBring what is broken.\n\n14 March, 13 to 18\n',
        'sizes.csv': 'place,size\ntram stop,A3\nlibrary,A4\nbakery,A5\n',
      },
      reports: [
        {
          kind: 'validation',
          title: 'It can be read from across the street',
          status: 'passed',
          evidence: 'Held up at the window: the date is clear at 14 steps.',
          revision: '2',
          passed: true,
        },
        {
          kind: 'outcome',
          title: 'The words are final',
          status: 'completed',
          detail: 'Ines and Noor have both read them.',
        },
      ],
    },
  },
  {
    title: 'Parts we need in stock',
    detail: '- Count fuses, belts and heating wire\n- Compare with what was used\n- Make a list',
    status: 'in_progress',
    tags: ['tools'],
    ago: 60,
    bot: {
      name: 'Tinker',
      done: 1,
      said: ['Counted: 40 fuses, 6 belts and no heating wire at all.'],
      failed: 'The list of what was used in February can’t be read. Try it again.',
      files: { 'parts-in-stock.csv': 'part,there,used\nfuse,40,22\nbelt,6,5\nheating wire,0,3\n' },
      reports: [
        {
          kind: 'validation',
          title: 'The numbers match the drawer',
          status: 'failed',
          detail: 'Two belts are for a machine that we gave away.',
        },
      ],
    },
  },
  {
    title: 'Who came last time',
    detail: '- Read the guest book\n- Count the repairs',
    status: 'done',
    ago: 160,
    bot: {
      name: 'Pebble',
      done: 2,
      said: ['31 guests, 22 repairs.'],
      archived: true,
      files: { 'last-time.md': '31 guests, 22 repairs. The soup was gone by three.\n' },
    },
  },
  {
    title: 'Table plan for twelve menders',
    detail: 'Nobody should sit with their back to the door, and the soldering wants a window.',
    status: 'in_progress',
    owner: 'noor',
    tags: ['space'],
    ago: 52,
    moved: 'noor',
  },
  {
    title: 'Move the sewing machines to the window',
    part: 'Table plan for twelve menders',
    status: 'done',
    owner: 'noor',
    ago: 50,
    moved: 'noor',
  },
  {
    title: 'Mark the sockets that trip together',
    part: 'Table plan for twelve menders',
    owner: 'tomas',
    tags: ['tools'],
    ago: 49,
  },
  {
    title: 'Second soldering station',
    detail: 'The iron is there. It lacks a stand and a lamp.',
    status: 'blocked',
    owner: 'tomas',
    tags: ['tools'],
    ago: 48,
    moved: 'tomas',
  },
  {
    title: 'Soup for fifty',
    detail: 'The one with the lemon.',
    owner: 'ines',
    tags: ['food'],
    ago: 47,
  },
  {
    title: 'Bread from the bakery',
    owner: 'jonah',
    status: 'done',
    tags: ['food'],
    part: 'Soup for fifty',
    ago: 46,
    moved: 'jonah',
  },
  { title: 'Bowls and spoons', part: 'Soup for fifty', tags: ['food'], ago: 45 },
  {
    title: 'Sign for the back door',
    detail: 'It asks for an arrow and nothing else.',
    owner: 'amara',
    tags: ['space'],
    ago: 44,
  },
  { title: 'Key list for Saturday', owner: 'ines', status: 'done', ago: 43, moved: 'ines' },
  {
    title: 'Ask the library for its long tables',
    owner: 'wen',
    status: 'in_progress',
    tags: ['space'],
    ago: 42,
    moved: 'wen',
  },
  { title: 'Extension leads with a switch', tags: ['tools'], ago: 41 },
  { title: 'Test every lead before noon', owner: 'tomas', tags: ['tools'], ago: 40 },
  {
    title: 'A corner for children',
    detail: 'Old clocks to take apart, with blunt tools.',
    owner: 'pia',
    tags: ['space'],
    ago: 39,
  },
  { title: 'Slips that say what was mended', tags: ['words'], ago: 38 },
  {
    title: 'A box for thanks',
    detail: 'With a slot, and no price on it.',
    owner: 'jonah',
    ago: 37,
  },
  {
    title: 'Who brings a sewing machine',
    owner: 'amara',
    status: 'in_progress',
    tags: ['tools'],
    ago: 36,
    moved: 'amara',
  },
  {
    title: 'Write to those who were turned away',
    owner: 'wen',
    status: 'done',
    tags: ['words'],
    ago: 35,
    moved: 'wen',
  },
  { title: 'Somebody for bicycles', status: 'blocked', tags: ['tools'], ago: 34, moved: 'ines' },
  { title: 'Chalk for the pavement', owner: 'pia', ago: 33 },
  { title: 'A place for what nobody fetches', tags: ['space'], ago: 32 },
  { title: 'Coffee, and who looks after it', owner: 'wen', tags: ['food'], ago: 30 },
  { title: 'First aid box', status: 'done', owner: 'noor', ago: 28, moved: 'noor' },
  { title: 'Photographs, for whoever wants to be in them', owner: 'jonah', ago: 26 },
  {
    title: 'Tell the neighbours about the noise',
    owner: 'ines',
    status: 'done',
    tags: ['words'],
    ago: 24,
    moved: 'ines',
  },
  { title: 'Umbrellas', detail: 'Eleven of them, all from the same storm.', ago: 20 },
  { title: 'Clear up, and who stays for it', ago: 18 },
];

/**
 * Plain tickets without bots, tags or parts, so nothing else here refers to their titles.
 */
export const LOOSE: FirstTicket[] = [
  { title: 'The gate squeaks', owner: 'tomas', ago: 90 },
  { title: 'New strings for the blinds', ago: 75 },
  { title: 'Return the ladder to number 12', owner: 'wen', status: 'done', ago: 30, moved: 'wen' },
];

/**
 * Both are done and months old: 2,200 hours are about 92 days, and 2,100 about 88.
 */
export const WINTER: FirstTicket[] = [
  { title: 'Mend the skylight', status: 'done', owner: 'noor', ago: 2_200, moved: 'noor' },
  { title: 'Wool for the north wall', status: 'done', owner: 'tomas', ago: 2_100, moved: 'tomas' },
];

/**
 * Ink's ticket keeps to the rule on printing: its last words ask for a yes before the twelve
 * posters are made. Whoever changes the rule should look at that ticket too.
 */
export const INSTRUCTIONS =
  'Write like a neighbour, not like a shop. A part costs what it cost us. Ask Amara before anything is printed, and anybody before something is paid.';

/**
 * Each entry has a short name, a line that tells what it is about, and the text itself. The sizes
 * in 'poster-rules' are the same as in Ink's 'sizes.csv': A3 for the tram stop, A4 for the library
 * and A5 for the bakery. The ages, from 64 to 70 hours, lie after the chat's first message at 71,
 * so nothing is remembered from before the talk began.
 */
export const MEMORY = [
  {
    name: 'fuses',
    description: 'The wall sockets trip at 16 A, all four together',
    text: 'One kettle and one soldering station at a time on the left wall. The lamps are on a fuse of their own.',
    ago: 64,
  },
  {
    name: 'poster-rules',
    description: 'Sizes that tram, library and bakery take',
    text: 'Tram stop: A3, upright. Library: A4. Bakery: A5, and no toaster on it.',
    ago: 65,
  },
  {
    name: 'who-mends-what',
    description: 'Which of the menders takes which things',
    text: 'Noor: lamps and radios. Tomas: wood and bicycles. Amara: whatever has a plug. Ask in the chat for the rest.',
    ago: 70,
  },
];

/** Said in the chat of the repair café, the coordinator's words without a name. */
export const SAID: { by?: Resident; ago: number; text: string; started?: string[] }[] = [
  {
    by: 'ines',
    ago: 71,
    text: 'Notes from last night, with what each of us took on. Make tickets of them, please, and begin with the booking page: people should say what is broken.',
  },
  {
    ago: 70.9,
    text: 'The tickets are on the list. Three need nobody’s hands, so I started them:',
    started: [
      'Booking page asks what is broken',
      'Poster for the tram stop',
      'Parts we need in stock',
    ],
  },
  {
    by: 'amara',
    ago: 68,
    text: 'The tram people take A3 only. And no toaster on it this time, the last one looked like a bread sale 🙂',
  },
  {
    by: 'tomas',
    ago: 30,
    text: 'I have a sign from the fair that only needs the arrow turned round.',
  },
  {
    by: 'ines',
    ago: 22,
    text: 'Umbrellas and soldering can go to whoever has time. I’ll ask around tonight.',
  },
];
