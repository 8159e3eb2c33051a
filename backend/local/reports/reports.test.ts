import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

const HOUR_MS = 3_600_000;

/** Ann's server, in which Ben moderates and Cleo and Dan talk. */
async function moderated() {
  const mails: string[] = [];
  const backend = await newBackend({ mail: (to, text) => mails.push(`${to}: ${text}`) });
  const { join } = backend;
  const [ann, ben, cleo, dan] = [join('ann'), join('ben'), join('cleo'), join('dan')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const code = await ann.rpc.invites.create({ serverId });
  for (const { rpc } of [ben, cleo, dan]) await rpc.invites.join({ code });
  await ann.rpc.members.setRole({ serverId, memberId: ben.id, role: 'moderator', on: true });
  const words = { reason: 'harassment', toOperator: false } as const;
  return { backend, mails, ann, ben, cleo, dan, serverId, code, words };
}

test('what is said about a server’s owner goes to whoever runs the service, also of a later one', async () => {
  const { mails, ann, ben, cleo, dan, serverId, words } = await moderated();
  await cleo.rpc.reports.person({ serverId, memberId: ann.id, ...words });
  expect(mails.splice(0)).toEqual([
    expect.stringMatching(/^the operators: cleo .* reports ann .* in "Rowing"/),
  ]);

  await cleo.rpc.reports.person({ serverId, memberId: dan.id, ...words, note: 'Shouts' });
  expect(await ben.rpc.reports.list({ serverId })).toHaveLength(1);
  expect(mails).toEqual([]);
  await ann.rpc.servers.offerOwnership({ serverId, memberId: dan.id });
  await dan.rpc.servers.answerOwnership({ serverId, accept: true });
  expect(await ben.rpc.reports.list({ serverId })).toEqual([]);
  expect(mails).toEqual([expect.stringMatching(/cleo .* reports dan .*"Shouts"/)]);
});

test('a report offers what its reader can do by now, and shortens no timeout', async () => {
  const { backend, ann, ben, cleo, dan, serverId, code, words } = await moderated();
  const channelId = await ann.rpc.channels.create({ serverId, name: 'crew', type: 'text' });
  const access = { serverId, channelId, private: true };
  await ann.rpc.channels.setAccess({ ...access, viewers: [`user:${cleo.id}`, `user:${dan.id}`] });
  const messageId = await dan.rpc.messages.send({ channelId, text: 'Go away' });
  await cleo.rpc.reports.message({ messageId, ...words });
  const read = async ({ rpc } = ben) => (await rpc.reports.list({ serverId }))[0];
  expect((await read(ann))?.messageId).toBe(messageId);
  expect(await read()).not.toHaveProperty('messageId');

  const about = { serverId, memberId: dan.id };
  await dan.rpc.members.remove(about);
  expect((await read())?.target.kind).toBe('gone');
  await dan.rpc.invites.join({ code });
  expect((await read())?.target.kind).toBe('member');

  const timeout = () =>
    backend.tables.servers.get(serverId)?.members.find(({ person_id }) => person_id === dan.id)
      ?.timeout ?? 0;
  await ann.rpc.members.timeout({ ...about, minutes: 7 * 24 * 60 });
  const week = timeout();
  await ben.rpc.members.timeout({ ...about, minutes: 60, atLeast: true });
  expect(timeout()).toBe(week);
  // Whoever means to shorten it still can.
  await ben.rpc.members.timeout({ ...about, minutes: 60 });
  expect(timeout()).toBeLessThan(week - 24 * HOUR_MS);
});
