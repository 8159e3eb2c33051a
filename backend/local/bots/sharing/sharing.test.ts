/*
 * Follows one shared bot from ann to ben: she makes it, shares it and mails the link, and he looks
 * at it and adds a copy. At the end she removes hers, which must end the link but not his copy.
 * The steps build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { routingPreset } from '#common/routing/presets.ts';

test('a link hands out a copy, as the bot was, without what it remembers', async () => {
  const mails: string[] = [];
  const backend = await newBackend({ mail: (address, text) => mails.push(`${address}: ${text}`) });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('general');
  await ann.rpc.bots.command({ channelId, text: '/bot Post a trivia question every evening' });
  const [own] = await ann.rpc.bots.mine();
  const key = own?.id ?? '';
  await ann.rpc.bots.command({ channelId, text: `/bot remember ${own?.name} our secret` });
  const { models } = await ann.rpc.bots.models();
  // The preset has to be “custom”, as only then does the template report `routing: true`.
  const policy = { ...routingPreset('balanced', models), preset: 'custom' as const };
  await ann.rpc.bots.setRouting({ key, policy });

  await expect(ben.rpc.bots.share({ key })).rejects.toMatchObject({ status: 403 });
  const { code } = await ann.rpc.bots.share({ key });
  // Nothing about the bot changed in between, so the same code comes back.
  expect(await ann.rpc.bots.share({ key })).toEqual({ code });
  const emails = ['cleo@example.com', 'CLEO@example.com', 'dan@example.com'];
  expect(await ann.rpc.bots.invite({ code, emails })).toEqual({ sent: 2, skipped: 0 });
  // Who asks makes no difference: the list of invited people belongs to the link, so ben can't
  // have the same two mailed again.
  expect(await ben.rpc.bots.invite({ code, emails })).toEqual({ sent: 0, skipped: 2 });
  expect(mails).toHaveLength(2);
  expect(mails[0]).toContain(`${backend.address}/b/${code}`);

  const page = await (await fetch(`${backend.address}/b/${code}`)).text();
  expect(page).toContain(`plenora://bot/${code}`);
  const pending = await fetch(`${backend.address}/invite/pending`, { method: 'POST' });
  expect(await pending.json()).toEqual({ code: `bot-${code}` });

  expect(await ben.rpc.bots.template({ code })).toMatchObject({
    name: own?.name,
    by: 'ann',
    routing: true,
    routines: [{ time: '19:00' }],
  });
  const { dmId } = await ben.rpc.bots.add({ code, timeZone: 'Asia/Tokyo' });
  const [copy] = await ben.rpc.bots.mine();
  expect(copy).toMatchObject({ name: own?.name, channel: dmId, kind: 'staying' });
  const copied = copy?.id ?? '';
  expect(await ben.rpc.bots.routing({ key: copied })).toMatchObject({ enabled: true, policy });
  // Ann's bot was told a secret above, and the copy must not know it.
  expect(await ben.rpc.bots.memories({ key: copied })).toEqual([]);
  expect(await ben.rpc.bots.routines({ key: copied })).toMatchObject([
    { time: '19:00', timeZone: 'Asia/Tokyo' },
  ]);

  await ann.rpc.bots.remove({ key });
  expect(await ben.rpc.bots.template({ code })).toBeNull();
  await expect(ben.rpc.bots.add({ code, timeZone: 'UTC' })).rejects.toMatchObject({ status: 404 });
  expect(await ben.rpc.bots.mine()).toHaveLength(1);
});
