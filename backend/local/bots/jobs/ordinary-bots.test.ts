/** Bots as people make them, by a line each, asked for their job right after that. */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { botText } from '#backend/records/bot-reply.ts';

/**
 * A job, then what is said to the bot and what its answer must match. The pairs of one job run in
 * order against the same bot, so later ones build on earlier ones: the film list is empty, then
 * holds Heat and Jaws, then Jaws and Up.
 */
const BOTS: [job: string, ...asked: [words: string, answer: RegExp][]][] = [
  ['Post a trivia question every evening', ['a trivia question, please', /\? \|\|.+\|\|$/]],
  [
    'Keep the list of films we want to watch',
    ['which films do we have?', /list is empty/],
    ['add Heat and Jaws', /Done/],
    ['which films do we have?', /- Heat\n- Jaws/],
    ['pick a film', /I say: \*\*(Heat|Jaws)/],
    ['remove Heat and add Up', /Done/],
    ['which films do we have?', /^- Jaws\n- Up$/],
  ],
  ['Welcome new people and show them around', ['hello', /^Welcome, \[@ann\]/]],
  ['Sum up what I missed', ['what did I miss?', /\w/]],
  ['Pick a movie for game night and run a quick vote', ['hi', /Say “vote”.*the movies/]],
  ['Tell a joke every morning', ['tell me a joke', /\|\|/], ['another one', /\|\|/]],
  ['Dad jokes', ['joke?', /\|\|/]],
  ['Keep our shopping list', ['add milk', /Done/], ['what is on the list?', /- milk/]],
  ['Remind us to water the plants every day at 9', ['now', /^Reminder: water the plants\.$/]],
  ['Say “Good morning, crew!” every day at 8', ['say it', /^Good morning, crew!$/]],
  ['Ask us how we are doing every evening', ['go ahead', /^Tell us: how we are doing\.$/]],
  ['Remember birthdays', ['add Ann, 3 May', /Done/], ['when are the birthdays?', /- Ann/]],
  [
    'Answer questions about our rules',
    ['remember that dogs are allowed on Sundays', /remember that/],
    ["I forget what dogs are allowed. Don't forget the cats", /remember that/],
    ['Are dogs allowed?', /dogs are allowed on Sundays/],
  ],
  ['Collect recipes', ['hello', /I keep the recipes.*add.*“which recipes do we have\?”/]],
  ['Keep track of who borrowed which games', ['add chess', /Done/], ['I took chess', /with you/]],
  ['Run a poll on lunch', ['vote: soup or bread', /^$/]],
  ['Roll dice', ['roll a d20', /^\*\*\d+\*\*$/]],
  ['Help us decide', ['soup or bread?', /script/], ['pick soup or bread', /(soup|bread)\*\*$/]],
  ['Riddles, please', ['a riddle, please', /\|\|/]],
  [
    'Translate what Tomas writes',
    ['translate “bonjour”', /I follow a script.*key.*settings/],
    ['and “merci”?', /beyond my script/],
  ],
];

// The whole table runs once for each kind of place, every time with a new backend.
test.each(['channel', 'forum', 'conversation'] as const)(
  'twenty ordinary bots do their job in a %s, without a key',
  { timeout: 60_000 },
  async (kind) => {
    const backend = await newBackend();
    const ann = backend.join('ann');
    const ben = backend.join('ben');
    const { serverId } = await ann.rpc.servers.create({ name: 'Shed' });
    const lastIn = (id: string) => backend.tables.messages.in(id).at(-1);
    // Waits until the last message is a bot's and its status says that it is done or held. While a
    // person's message is last, `said` gives false and the polling goes on, for 30 seconds at
    // most. Call it after sending, so that the bot's previous answer isn't taken for the new one.
    const finished = async (id: string) => {
      const said = () => {
        const last = lastIn(id);
        return last?.kind === 'bot' && last.data.status;
      };
      await expect.poll(said, { timeout: 30_000 }).toMatch(/done|thinking.*held/);
    };

    // All bots work at the same time in one backend. Each has a home of its own, so the last
    // message there belongs to its own talk.
    const work = BOTS.map(async ([job, ...asked], index) => {
      const type = kind === 'forum' ? 'forum' : 'text';
      const home =
        kind === 'conversation'
          ? await ann.rpc.dms.createGroup({ userIds: [ben.id], name: `Chat ${index}` })
          : await ann.rpc.channels.create({ serverId, name: `room-${index}`, type });
      // The bot is made by talking: the job goes to the conversation that `setup` returns, then
      // the consent. Each waits for its reply, and only then is the bot looked up by its home.
      const { dmId } = await ann.rpc.bots.setup({ channelId: home });
      for (const text of [job, 'Yes, make it']) {
        await ann.rpc.messages.send({ channelId: dmId, text });
        await finished(dmId);
      }
      const bot = backend.tables.bots.find(({ channel_id }) => channel_id === home);
      let place = home;
      for (const [words, answer] of asked) {
        const text = `@${bot?.name} ${words}`;
        // In a forum the first words have to open a post. Once `place` has moved on from `home`,
        // the rest are plain messages.
        const post = kind === 'forum' && place === home ? { title: 'Hello', tags: [] } : undefined;
        const id = await ann.rpc.messages.send({ channelId: place, text, ...(post && { post }) });
        // Follows the message to where it landed. For a forum that is the new post and not the
        // forum itself, and the answer has to be looked for there.
        place = backend.tables.messages.get(id)?.channel_id ?? '';
        // A vote ends in the tool's request and not in a spoken answer, so it is checked by the
        // list of answers that `asks` in poll-tool.ts words. The pattern in the table goes unused
        // for it, because of the `continue`.
        if (words.startsWith('vote')) {
          const held = () => JSON.stringify(lastIn(place)?.data);
          await expect.poll(held, { timeout: 30_000 }).toContain('“soup”, “bread”');
          continue;
        }
        await finished(place);
        const last = lastIn(place);
        // `soft` notes a wrong answer and lets the remaining questions run, so one run shows all
        // that fail, each named by its job and words.
        expect.soft(last?.kind === 'bot' && botText(last.data), `${job}: ${words}`).toMatch(answer);
      }
    });
    await Promise.all(work);
  },
);
