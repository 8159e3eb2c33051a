/*
 * Checks that live topics cover what people are shown. Ben's answers to a fixed list of questions
 * are taken before and after each of a row of acts, while a listener at the hub collects the
 * topics that fire. Where an answer differs, at least one topic that `liveTopics` gives for that
 * question must be among them. The acts build on one another, so their order matters.
 */
import { expect, test } from 'vitest';
import { audiencesOf } from '#backend/local/shared/rights.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import { liveTopics } from '#realtime/live-topics.ts';

test('whatever somebody is shown is told anew once it changes, and what they may do, too', async () => {
  const { inside, tables, join } = await insideBackend();
  const [ann, ben, cleo] = [join('ann'), join('ben'), join('cleo')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const code = await ann.rpc.invites.create({ serverId });
  for (const { rpc } of [ben, cleo]) await rpc.invites.join({ code });
  const { groupId } = await ann.rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  const messageId = await ann.rpc.messages.send({ channelId: groupId, text: 'Oars?' });
  const threadId = await ann.rpc.threads.create({ messageId });
  const channelId = await ann.rpc.channels.create({ serverId, name: 'lobby', type: 'text' });
  const plan = await ann.rpc.messages.send({ channelId, text: 'A plan' });
  // A bot that lives elsewhere was brought there.
  const [pip] = tables.bots.values();
  if (!pip) throw new Error('No bot to copy');
  // Overrides the copied bot's own id and places: it belongs to the new server, with the project
  // as its channel and the lobby among its groups. Both places therefore bear on what the
  // questions about bots answer.
  const visitor = { id: 'visitor', room: serverId, channel_id: groupId, groups: [channelId] };
  tables.bots.set(visitor.id, { ...pip, ...visitor });
  const account = tables.accounts.get(ben.id);
  if (!account) throw new Error('Ben is gone');

  const questions = Object.entries({
    'servers.get': { serverId },
    'members.permissions': { serverId },
    'reports.list': { serverId },
    'pins.list': { channelId: groupId },
    'threads.get': { threadId },
    'projects.get': { groupId },
    'projects.board': { serverId },
    'groups.schedules': { groupId },
    'bots.list': { room: serverId },
    'bots.reachable': undefined,
  });
  // Gives one text per question, in the order of `questions`, so that two rounds can be compared
  // by index.
  const ask = () =>
    questions.map(([name, input]) => {
      try {
        return JSON.stringify(inside.run(account, name, input));
      } catch (refusal) {
        // A refusal counts as an answer, too. When Ben loses access, the step from a value to a
        // refusal is a change he has to be told of.
        return String(refusal);
      }
    });
  const fired = new Set<string>();
  inside.hub.listen(({ topics }) => {
    for (const topic of topics) fired.add(topic);
  });

  const member = { serverId, memberId: ben.id };
  const reported = { serverId, memberId: cleo.id };
  const askBots = { serverId, permission: 'can_ask_bots' } as const;
  const all = `server:${serverId}#member`;
  const closed = { serverId, channelId: groupId, private: true, viewers: [] };
  const { members, channels } = ann.rpc;
  // Filled by the first act and read by the second, which is why that one is a function that looks
  // it up when it runs.
  let begun = '';
  const acts: Record<string, () => Promise<void>> = {
    'a thread begins': async () => {
      begun = await ann.rpc.threads.create({ messageId: plan });
    },
    'it moves into the project': () => ann.rpc.threads.move({ threadId: begun, groupId }),
    'somebody has another name': () => ann.rpc.users.setProfile({ display: 'Ann B.' }),
    'members lose a right': () => members.revokePermission({ ...askBots, subject: all }),
    'he gets it': () => members.grantPermission({ ...askBots, subject: `user:${ben.id}` }),
    'he moderates': () => members.setRole({ ...member, role: 'moderator', on: true }),
    'he runs the server': () => members.setRole({ ...member, role: 'admin', on: true }),
    'cleo is reported': () =>
      ann.rpc.reports.person({ ...reported, reason: 'spam', toOperator: false }),
    'cleo leaves': () => cleo.rpc.members.remove(reported),
    'cleo is back': async () => void (await cleo.rpc.invites.join({ code })),
    'he no longer does': () => members.setRole({ ...member, role: 'admin', on: false }),
    'the project is closed': () => channels.setAccess(closed),
    'he has to go': () => members.remove(member),
  };
  // String keys come out in the order they were written, and each act is awaited before the next
  // begins.
  for (const [name, act] of Object.entries(acts)) {
    const { _id: profile, auth_id: auth } = account;
    // Worked out before the act: a window has subscribed with what held until then. Taken
    // afterwards, the audiences of somebody just removed could differ from those he listened with.
    const ids = { profile, auth, name: 'ben', audiences: audiencesOf(tables, account) };
    const before = ask();
    // Drops what earlier acts fired, which could otherwise hide that this one told nobody.
    fired.clear();
    await act();
    const after = ask();
    const changed = questions.filter((_, index) => before[index] !== after[index]);
    const untold = changed.filter(
      ([question, input]) => !liveTopics(question, input, ids).some((topic) => fired.has(topic)),
    );
    // An act that changes no answer would let the next check pass without having checked anything.
    expect(changed, name).not.toEqual([]);
    expect(untold, name).toEqual([]);
  }
});
