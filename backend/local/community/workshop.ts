/*
 * Holds the main server of the community as plain data: its people, channels and all that was said
 * there. `found.ts` walks through it from top to bottom, opens the channels and then posts their
 * lines, so the order of both matters. Lines refer to each other by index and to channels by name,
 * and nothing here checks that such a reference leads anywhere: a wrong one silently drops the
 * answer, pin or forward. `looks.ts` later finds the server and two of its channels by their
 * names.
 */
import { BOT } from '#backend/local/community/people.ts';
import type { Settlement, Talk } from '#backend/local/community/talk.ts';

/**
 * In minutes, the unit of `ago`, which counts back from the moment the community is founded. More
 * is therefore earlier: `6 * DAY` is 8640 and `6 * DAY - 4` is 8636, so the answer in "welcome"
 * comes four minutes after the hello. `6 * DAY + 1` puts the joining one minute before that hello,
 * although it stands below it in the list. `ago` alone sets the time of a message, and the place
 * in the list only its index.
 */
const DAY = 1_440;

/**
 * Indices count from 0 within a channel, so a line put in or taken out further up shifts them. In
 * "general", `answers: 9` and the forward in "garden" both mean the picture of the garden, and
 * `pins: 5` the plan for the open day. That forward also needs "general" to stay above "garden".
 * Votes are indices into the answers: 0 is Chisels with two votes, 1 Kitchen knives with three.
 * "workshop" has to keep the name in `BOT.home`, or the bot gets no row. In "ideas" each line
 * needs a `thread`, whose title and tags become those of the post.
 */
const TALKS: Talk[] = [
  {
    name: 'welcome',
    type: 'text',
    topic: 'Say hello and find your way around',
    lines: [
      {
        by: 'ines',
        ago: 9 * DAY,
        pinned: true,
        text: [
          '**Welcome to the Harbour Lane Workshop!**',
          '',
          'We share a bench, a garden and far too many clamps. To get going:',
          '',
          '1. Say hello right here.',
          '2. Look at what is on the bench in #workshop.',
          '3. Have an idea? Put it in #ideas.',
        ].join('\n'),
        reactions: { '👋': ['tomas', 'noor', 'pia'], '❤️': ['wen'] },
      },
      {
        by: 'amara',
        ago: 6 * DAY,
        text: 'Hello all! I moved in round the corner and own one (1) screwdriver.',
      },
      {
        by: 'jonah',
        ago: 6 * DAY - 4,
        text: 'That is one more than I had. Come by on Saturday, the door sticks, so push.',
        answers: 1,
        reactions: { '😄': ['amara', 'ines'] },
      },
      {
        by: 'amara',
        ago: 6 * DAY + 1,
        text: 'Amara Quill joined the server.',
        event: { kind: 'joined', data: null },
        reactions: { '👋': ['ines', 'wen'] },
      },
      {
        by: 'ines',
        ago: 5 * DAY,
        event: {
          kind: 'moderated',
          data: { action: 'role', role: 'moderator', on: true, target: 'Noor Vance' },
        },
      },
    ],
  },
  {
    name: 'general',
    type: 'text',
    topic: 'Everything without a channel of its own',
    lines: [
      {
        by: 'tomas',
        ago: 2 * DAY + 320,
        text: 'The kettle is fixed. It was the fuse. It is always the fuse.',
      },
      {
        by: 'noor',
        ago: 2 * DAY + 318,
        text: 'A hero walks among us ☕',
        reactions: { '☕': ['tomas', 'wen', 'amara'] },
      },
      {
        by: 'wen',
        ago: 2 * DAY + 90,
        text: 'Has anyone seen the blue tape measure? The *good* one?',
      },
      { by: 'pia', ago: 2 * DAY + 85, text: 'Garden shed, second hook. I was measuring beans.' },
      {
        by: 'wen',
        ago: 2 * DAY + 84,
        text: 'Of course you were.',
        answers: 3,
        reactions: { '🌱': ['pia', 'ines'] },
      },
      {
        by: 'ines',
        ago: DAY + 500,
        text: [
          'Plan for the open day on Saturday:',
          '',
          '- **10:00** doors open, coffee',
          '- **11:00** Noor shows how to sharpen a chisel',
          '- **13:00** soup, bring a bowl',
          '- **14:00** repair table until we run out of screws',
        ].join('\n'),
        pinned: true,
        reactions: { '🎉': ['tomas', 'noor', 'pia', 'jonah'], '🥣': ['amara'] },
      },
      {
        by: 'jonah',
        ago: DAY + 470,
        text: 'I can take the repair table with @tomas. Lamps and toasters, no phones.',
      },
      { by: 'tomas', ago: DAY + 462, text: 'Deal. I will bring the box of mystery plugs.' },
      {
        by: 'amara',
        ago: DAY + 140,
        text: 'Would a sign at the gate help? People walk past twice before they find us.',
        thread: {
          title: 'A sign for the gate',
          lines: [
            { by: 'noor', ago: DAY + 131, text: 'There is a nice oak offcut behind the band saw.' },
            {
              by: 'amara',
              ago: DAY + 128,
              text: 'Perfect. I can do the lettering if somebody planes it.',
            },
            {
              by: 'noor',
              ago: 190,
              text: 'Planed and oiled. It is yours on the left bench.',
              reactions: { '🙌': ['amara'] },
            },
          ],
        },
      },
      {
        by: 'pia',
        ago: 210,
        text: 'This is what the garden looked like when I locked up last night.',
        picture: true,
        reactions: { '😍': ['ines', 'wen', 'amara'] },
      },
      { by: 'ines', ago: 204, text: 'That goes on the flyer.', answers: 9 },
      { by: 'wen', ago: 48, text: 'Soup question: are we still doing the one with the lemon?' },
      {
        by: 'ines',
        ago: 45,
        text: 'We are *always* doing the one with the lemon.',
        reactions: { '🍋': ['wen', 'pia', 'tomas'] },
      },
      { by: 'jonah', ago: 12, text: 'Bringing bread. See you all on Saturday!' },
      { by: 'ines', ago: DAY + 499, pins: 5 },
      {
        by: 'noor',
        ago: DAY + 300,
        text: 'What do we sharpen first on Saturday?',
        poll: {
          answers: ['Chisels', 'Kitchen knives', 'The lawnmower'],
          votes: { noor: 0, tomas: 0, amara: 1, wen: 1, jonah: 1, pia: 2 },
        },
      },
    ],
  },
  {
    name: 'workshop',
    type: 'text',
    category: 'Making',
    topic: "What's on the bench",
    lines: [
      {
        by: 'noor',
        ago: 3 * DAY + 60,
        text: 'Glue-up of the long table is done. Please do not lean on it until tomorrow, however inviting it looks.',
      },
      {
        by: 'tomas',
        ago: 3 * DAY + 41,
        text: '> however inviting it looks\n\nIt called my name.',
        reactions: { '😂': ['noor', 'jonah'] },
      },
      {
        by: 'wen',
        ago: DAY + 260,
        text: 'I wrote a little thing that works out how many boards we need:\n\n```js\nconst boards = Math.ceil(tableWidth / (boardWidth - 2 * planed));\n```',
        edited: true,
      },
      { by: 'noor', ago: DAY + 255, text: 'It says seven. I bought nine. We agree in spirit.' },
      { by: 'jonah', ago: 95, text: '@pip who has the router?' },
      {
        by: 'pip',
        ago: 94,
        steps: [
          {
            type: 'step',
            tool: 'find',
            arg: 'router',
            status: 'done',
            output: 'Router, trim router',
          },
        ],
        text: 'Noor took the router on Monday and has it until Friday. The small trim router is free: it hangs in cupboard **B**.',
      },
      { by: 'jonah', ago: 92, text: 'The small one will do. Thanks!' },
      {
        by: 'tomas',
        ago: 3 * DAY + 120,
        event: { kind: 'spawned', data: { bot: BOT.name, prompt: BOT.prompt } },
      },
    ],
  },
  {
    name: 'garden',
    type: 'text',
    category: 'Making',
    topic: 'Beds, seeds and the one good wheelbarrow',
    lines: [
      { by: 'pia', ago: 4 * DAY, text: 'The beans are up! All of them! Even the ones I dropped.' },
      { by: 'amara', ago: 4 * DAY - 20, text: 'Can I have a corner for tomatoes?' },
      {
        by: 'pia',
        ago: 4 * DAY - 31,
        text: 'Bed three, sunny side. It gets water from the barrel, so fill it up after you.',
        answers: 1,
      },
      {
        by: 'amara',
        ago: 130,
        text: 'First flower today 🍅',
        reactions: { '🌼': ['pia', 'ines'] },
      },
      {
        by: 'pia',
        ago: 2 * DAY,
        event: { kind: 'dismissed', data: { bot: 'Drizzle', idle: true } },
      },
      { by: 'ines', ago: 120, forwards: { channel: 'general', line: 9 } },
    ],
  },
  {
    name: 'ideas',
    type: 'forum',
    category: 'Making',
    topic: 'One post for each idea',
    tags: ['Tools', 'Events', 'Space'],
    lines: [
      {
        by: 'wen',
        ago: 5 * DAY,
        text: 'Everybody brings one broken thing, everybody takes home a working one. Soup included.',
        thread: {
          title: 'A repair evening every month',
          tags: ['Events'],
          lines: [
            { by: 'jonah', ago: 5 * DAY - 55, text: 'First Thursday? The hall is free then.' },
            { by: 'ines', ago: 4 * DAY - 600, text: 'I asked, and it is ours until summer.' },
          ],
        },
      },
      {
        by: 'tomas',
        ago: 2 * DAY,
        text: 'Outlines on the wall behind each hook, so that we see what is missing at a glance.',
        thread: {
          title: 'Shadow board for the hand tools',
          tags: ['Tools', 'Space'],
          lines: [
            {
              by: 'noor',
              ago: 2 * DAY - 33,
              text: 'Yes please. I have paint left in a cheerful orange.',
            },
          ],
        },
      },
    ],
  },
  { name: 'Workbench', type: 'voice' },
  {
    name: 'keyholders',
    type: 'text',
    topic: 'Keys, rent and the alarm',
    private: true,
    lines: [{ by: 'ines', ago: 3 * DAY, text: 'The spare key is back in its place.' }],
  },
];

/**
 * Owner, admin and moderator stand apart from `members` and must not be repeated there, as each
 * name becomes an entry of its own. Together they are all seven residents, so everybody who
 * speaks, reacts or votes in the talks is a member; a new resident has to be added here too. The
 * moderator is an ordinary member who also has the moderator role, and that role is what opens the
 * private "keyholders". With `forEverybody` true the server is founded unlisted. A new name here
 * reaches `looks.ts` too, which compares with this constant, but not a server that was already
 * founded.
 */
export const WORKSHOP: Settlement = {
  name: 'Harbour Lane Workshop',
  description: 'A bench, a garden and far too many clamps.',
  rules: 'Be kind.\n\nPut tools back where you found them.',
  forEverybody: true,
  owner: 'ines',
  admin: 'tomas',
  moderator: 'noor',
  members: ['wen', 'pia', 'jonah', 'amara'],
  talks: TALKS,
};
