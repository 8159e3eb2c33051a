/*
 * Checks when an activity reaches Discord and what it says, with a login that records instead of a
 * real program. Activities go in through the page, the clock is moved by hand, and `shown`
 * collects what was sent, with null for a cleared profile. The tests lean on two waits: four
 * seconds between two changes and a minute between two logins. The last ones call
 * `discordActivity` directly, for the texts and links alone.
 */
import { expect, test } from 'vitest';
import {
  createDiscordPresence,
  type DiscordActivity,
  discordActivity,
} from '#app/discord-presence.ts';
import { createTime, settle } from '#app/platform/memory/time.ts';
import type { ShellActivity } from '#app/stores/shell.store.ts';
import { createShellTest } from '#app/testing/launch.ts';
import { createRpc } from '#realtime/rpc.ts';

const place = (more: Partial<ShellActivity> = {}): ShellActivity => ({
  kind: 'text',
  server: 'Birds',
  channel: 'owls',
  serverId: 's1',
  since: 1,
  ...more,
});

async function launch() {
  const shown: (DiscordActivity | null)[] = [];
  // Decides whether the next login succeeds. `disconnect` keeps the callback of the last login, so
  // that a test can end it.
  let running = true;
  let disconnect = () => {};
  const shell = createShellTest(
    {},
    {
      answers: { '/rpc/invites.create': () => ({ body: { data: 'abc' } }) },
      async logInToDiscord(disconnected) {
        if (!running) throw new Error("Discord isn't running");
        disconnect = disconnected;
        return {
          async setActivity(activity) {
            shown.push(activity);
          },
        };
      },
    },
  );
  await shell.start();
  return {
    ...shell,
    shown,
    go: (activity: ShellActivity | null) => shell.page().call('shell.setActivity', activity),
    quitDiscord() {
      running = false;
      disconnect();
    },
    startDiscord() {
      running = true;
    },
  };
}

test('quick changes reach Discord as one, after its pause', async () => {
  const { go, shown, time, change } = await launch();
  await go(place({ channel: 'first' }));
  // Nothing was sent before, so the first activity doesn't have to wait out a gap.
  await time.advance(0);
  expect(shown.map((each) => each?.details)).toEqual(['Chatting in #first']);
  // Each change replaces the push planned by the one before, but the due time stays four seconds
  // after the last sending. So at 3,999 ms nothing has gone out, and at 4,000 only "c" does.
  for (const channel of ['a', 'b', 'c']) await go(place({ channel }));
  await time.advance(3_999);
  expect(shown).toHaveLength(1);
  await time.advance(1);
  expect(shown[1]).toMatchObject({ details: 'Chatting in #c', state: 'in Birds' });
  await go(null);
  await time.advance(4_000);
  expect(shown[2]).toBeNull();

  await go(place());
  await time.advance(4_000);
  expect(shown).toHaveLength(4);
  await change({ discordActivity: false });
  await time.advance(4_000);
  // Turning the setting off clears the profile, just as leaving every place does.
  expect(shown[4]).toBeNull();
});

test('an invite is made only where the person wants one, and asked for again without an answer', async () => {
  const { go, shown, time, change, backend } = await launch();
  await go(place());
  await time.advance(4_000);
  // While the setting is off, the server's id is taken out of the activity, and without it no
  // invite is asked for.
  expect(backend.asks('/rpc/invites.create')).toEqual([]);

  const answer = backend.answers['/rpc/invites.create'];
  delete backend.answers['/rpc/invites.create'];
  await change({ discordInvite: true });
  await time.advance(4_000);
  // The failed request costs only the join button; the activity itself is still shown.
  expect(shown.at(-1)?.buttons.map(({ label }) => label)).toEqual(['Get Plenora']);

  if (answer) backend.answers['/rpc/invites.create'] = answer;
  for (const channel of ['a', 'b']) {
    await go(place({ channel }));
    await time.advance(4_000);
  }
  expect(shown.at(-1)?.buttons).toEqual([
    { label: 'Join Birds', url: 'https://backend.test/i/abc' },
    { label: 'Get Plenora', url: 'https://backend.test/download' },
  ]);
  // One request failed and was forgotten, so "a" asked again. "b" is on the same server and used
  // the invite made for "a".
  expect(backend.asks('/rpc/invites.create')).toHaveLength(2);

  // Refused: kept like one that was made.
  backend.answers['/rpc/invites.create'] = () => ({ status: 403, body: {} });
  for (const channel of ['c', 'd']) {
    await go(place({ channel, serverId: 's2' }));
    await time.advance(4_000);
  }
  // Only "c" asked for s2. The refusal was kept, so "d" got no invite without asking again.
  expect(backend.asks('/rpc/invites.create')).toHaveLength(3);
});

test('an invite is made anew after three days', async () => {
  const time = createTime();
  let made = 0;
  const rpc = createRpc({
    fetch: async () => new Response(JSON.stringify({ data: `invite-${++made}` })),
  });
  const show = createDiscordPresence(time, rpc, 'https://backend.test', async () => ({
    setActivity: async () => {},
  }));
  const counts: number[] = [];
  // The hours add up to 0, 71 and 72. With the four seconds that each round adds, the third is
  // just past the three days.
  for (const hours of [0, 71, 1]) {
    await time.advance(hours * 3_600_000);
    // A different channel each time, as an activity equal to the last one sent would end the push
    // before it looks for an invite.
    show(place({ channel: `after ${hours} hours` }), true);
    // Discord answers the login first.
    await settle();
    await time.advance(4_000);
    counts.push(made);
  }
  expect(counts).toEqual([1, 1, 2]);
});

test('a Discord that was closed is looked for again a minute later', async () => {
  const { go, shown, time, quitDiscord, startDiscord } = await launch();
  await go(place());
  await time.advance(4_000);
  quitDiscord();
  // The minute ends with Discord still away, so this login fails and a second minute begins.
  await time.advance(60_000);
  startDiscord();
  await go(place({ channel: 'new' }));
  // The new activity is only remembered, because a change during the wait starts no login.
  expect(shown).toHaveLength(1);
  await time.advance(60_000);
  expect(shown.at(-1)?.details).toBe('Chatting in #new');
});

test.each([
  [{ kind: 'voice' }, 'In voice in owls'],
  [{ kind: 'voice', channel: undefined }, 'In a call'],
  [{ kind: 'voice', server: undefined }, 'In a call'],
  [{ kind: 'project' }, 'Building owls'],
  [{ kind: 'forum', channel: undefined }, 'Reading a forum'],
  [{ kind: 'dm' }, 'Messaging a friend'],
  [{ channel: 'x'.repeat(200) }, `Chatting in #${'x'.repeat(114)}…`],
] as const)('%o shows as "%s"', (more, details) => {
  // The long channel is cut to 128 characters: 13 for "Chatting in #", 114 of the name and the
  // ellipsis.
  expect(discordActivity(place(more), undefined, 'https://backend.test').details).toBe(details);
});

test('only safe addresses reach Discord', () => {
  // Both addresses are plain http, so the image, the join button and the link of the details are
  // left out, while the rest stays.
  const shown = discordActivity(place({ icon: 'http://x/y.png' }), 'http://x/i/a', 'https://b');
  expect(shown).toEqual({
    details: 'Chatting in #owls',
    state: 'in Birds',
    startTimestamp: 1,
    buttons: [{ label: 'Get Plenora', url: 'https://b/download' }],
    instance: false,
  });
});
