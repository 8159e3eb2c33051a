/*
 * Checks how a backend starts its features and what it keeps to while they run: writes that are
 * undone together, procedures that don't hold each other up, and seeds that are sown once. Many
 * tests pass newBackend a small feature made on the spot beside the real ones, steer it through a
 * variable such as fails or dies, and then look into the tables. Those about older or broken
 * records start several backends in turn on one folder or on a copy of it.
 */
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BOT } from '#backend/local/community/people.ts';
import { features } from '#backend/local/features.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

async function newFolder() {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-features-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

/** What a process leaves that never gets to close its file. */
async function leftOf(folder: string) {
  // A start that threw hands back no backend to close, so the next one works on a copy and not on
  // a file that may still be in use.
  const left = await newFolder();
  await cp(folder, left, { recursive: true });
  return left;
}

/** A backend and what its features work with. */
async function newInside() {
  let inside: Backend | undefined;
  // Its start is handed the backend itself, which is how run gets out to the tests.
  const probe: Feature = {
    start(backend) {
      inside = backend;
      return {};
    },
  };
  const backend = await newBackend({ features: { ...features, probe } });
  if (!inside) throw new Error('The features were not started');
  return { ...backend, run: inside.run };
}

test('a listener that fails takes the message back, with all that others wrote', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let fails = true;
  const note: Feature = {
    start({ events, tables, now }) {
      // Leaves a row for each message, which must vanish together with the message once the other
      // listener throws.
      events.posted.listen(({ _id }) => tables.seeds.set(_id, { at: now() }));
      return {};
    },
  };
  const refuse: Feature = {
    start({ events }) {
      events.posted.listen(() => {
        if (fails) throw new Error('Not today');
      });
      return {};
    },
  };
  const backend = await newBackend({ features: { ...features, note, refuse } });
  // Off while Ann joins, so that nothing posted on the way is refused before the counts are taken.
  fails = false;
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('general');
  const counts = () => [backend.tables.messages.in(channelId).length, backend.tables.seeds.size];
  const before = counts();

  fails = true;
  await expect(rpc.messages.send({ channelId, text: 'Hi' })).rejects.toThrow();
  expect(counts()).toEqual(before);

  fails = false;
  await rpc.messages.send({ channelId, text: 'Hi' });
  // Both counts grow by one, which proves that the listener does write. Without this, the equal
  // counts above could mean that it never ran.
  expect(counts()).toEqual(before.map((count) => count + 1));
});

test('while a procedure waits, others are answered', async () => {
  let finish = () => {};
  const slow: Feature = {
    start: () => ({
      procedures: {
        connectors: {
          commands: {
            // The answer stays open until the test calls finish, which is set only once this
            // procedure has been called.
            waits: () =>
              new Promise((resolve) => {
                finish = () => resolve([]);
              }),
          },
        },
      },
    }),
  };
  // The real connectors feature has to go, as slow brings a procedure of the same name; the end of
  // the test shows that both together are refused at the start.
  const { connectors: _, ...others } = features;
  const backend = await newBackend({ features: { ...others, slow } });
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('general');

  const waiting = rpc.connectors.commands({ channelId });
  // If calls were handled strictly one after another, this would never return, since finish comes
  // after it.
  await rpc.messages.send({ channelId, text: 'Meanwhile' });
  finish();
  expect(await waiting).toEqual([]);

  const twice = newBackend({ features: { ...features, slow } });
  await expect(twice).rejects.toThrow('"connectors.commands"');
});

test('what a feature brings to the workshop comes once, also to older records', async () => {
  const folder = await newFolder();
  const first = await newBackend({ folder });
  const tools = first.tables.tools.size;
  expect(tools).toBeGreaterThan(1);
  // One tool is struck out as a person might do it. The next start must leave it out, hence the
  // tools - 1 below.
  const [struck = ''] = first.tables.tools.keys();
  first.tables.tools.delete(struck);
  // As records were before they remembered this.
  for (const name of first.tables.seeds.keys()) first.tables.seeds.delete(name);
  await first.close();

  let dies = true;
  const key = 'later';
  const later: Feature = {
    async seed({ tables, now }, save) {
      // Throws before save is called, so this seed has written nothing and has to be tried again.
      if (dies) throw new Error('The program ended');
      save(() => tables.bans.set(key, { at: now() } as never));
    },
    start: () => ({}),
  };
  const start = (folder: string) => newBackend({ folder, features: { ...features, later } });
  await expect(start(folder)).rejects.toThrow('ended');
  dies = false;
  const left = await leftOf(folder);
  const second = await start(left);
  expect(second.tables.tools.size).toBe(tools - 1);
  expect(second.tables.bans.has(key)).toBe(true);
  second.tables.bans.delete(key);
  await second.close();
  // The seed would succeed now as well, so a missing row means that it wasn't run a second time.
  expect((await start(left)).tables.bans.has(key)).toBe(false);
});

test('older records get what the workshop’s project goes by, where nobody has written anything', async () => {
  const folder = await newFolder();
  const first = await newBackend({ folder });
  const projectIn = ({ tables }: typeof first) => {
    // The project is found through the first file of its memory, so this works only while there
    // are such files.
    const [group_id = ''] = [...tables.projectMemory.values()].map((file) => file.group_id);
    return { project: tables.projects.get(group_id), files: tables.projectMemory.size };
  };
  const { project, files } = projectIn(first);
  const { id = '', instructions } = project ?? {};
  expect(files).toBeGreaterThan(1);
  // The keys are copied into an array first, so that deleting doesn't disturb the loop.
  for (const file of [...first.tables.projectMemory.keys()])
    first.tables.projectMemory.delete(file);
  const own = { text: 'Be kind', by_id: 'ann', at: 1 };
  first.tables.projects.patch(id, { instructions: own });
  // With this mark gone, the next start takes the words of the project as not yet given.
  first.tables.seeds.delete('projectWords');
  await first.close();

  const second = await newBackend({ folder });
  // The files are back in full, while the instructions that somebody wrote are kept.
  expect(projectIn(second)).toMatchObject({ project: { id, instructions: own }, files });
  // Now nobody's words stand there, so the third start has to fill in the first ones again.
  second.tables.projects.patch(id, { instructions: undefined });
  second.tables.seeds.delete('projectWords');
  await second.close();
  const third = await newBackend({ folder });
  const { text } = instructions ?? {};
  expect(projectIn(third)).toMatchObject({ project: { instructions: { text } }, files });
});

test('a founding that was cut short is finished by the next start', async () => {
  const folder = await newFolder();
  const cut: Feature = {
    seed() {
      throw new Error('The program ended');
    },
    start: () => ({}),
  };
  // Here the failing feature comes first, whereas later stood last in the test above, so the start
  // breaks off at another point.
  await expect(newBackend({ folder, features: { cut, ...features } })).rejects.toThrow('ended');
  const next = await newBackend({ folder: await leftOf(folder) });
  expect(next.tables.tools.size).toBeGreaterThan(1);
});

test('a procedure is run for a person, with no more rights than theirs', async () => {
  const { tables, join, channel, run } = await newInside();
  const ann = tables.accounts.get(join('ann').id);
  const [server] = tables.servers.values();
  if (!ann || !server) throw new Error('Nobody is there');

  // The id is there at once, without waiting, and serves as the key of the message on the next
  // line.
  const id = run(ann, 'messages.send', { channelId: channel('general'), text: 'Hi' });
  expect(tables.messages.get(String(id))).toMatchObject({ author_id: ann._id });
  // It throws directly instead of giving a rejected promise, which is why the call is wrapped in a
  // function.
  expect(() => run(ann, 'servers.remove', { serverId: server._id })).toThrow();
  expect(tables.servers.has(server._id)).toBe(true);
});

test('a removed channel takes its bots along, with their lists', async () => {
  const { tables, run } = await newInside();
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  const server = tables.servers.get(bot?.room ?? '');
  // Removing a channel takes more rights than a newcomer has, so it is run for the owner of the
  // bot's server.
  const owner = server?.members.find(({ role }) => role === 'owner');
  const account = tables.accounts.get(owner?.person_id ?? '');
  if (!bot || !account) throw new Error('The workshop lacks somebody');

  run(account, 'channels.remove', { serverId: bot.room, channelId: bot.channel_id });
  expect(tables.bots.has(bot.id)).toBe(false);
  expect(tables.tools.size).toBe(0);
});
