import { expect, test } from 'vitest';
import { type Asked, GOOD_KEY } from '#backend/local/testing/fake-model-service.ts';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';

const use = (name: string, input: unknown) => ({ use: name, input });

const WORD = 'xyzzy';

test('what is said, written or noted in private is nowhere else', async () => {
  const { ann, ben, ask, service, tables, watch } = await thinkingWorkshop();
  const dmId = await ann.rpc.dms.open({ userId: ben.id });
  await ben.rpc.messages.send({ channelId: dmId, text: `The word is ${WORD}` });
  service.tell(
    {
      blocks: [
        use('memory_save', { text: `Ben says ${WORD}` }),
        use('write', { path: `${WORD}/index.html`, text: WORD }),
        use('preview', { folder: WORD, title: WORD }),
      ],
    },
    { blocks: ['Kept.'] },
  );
  const id = await ann.rpc.messages.send({ channelId: dmId, text: '@pip keep that' });
  const reply = tables.messages.find(({ request_id }) => request_id === id);
  await watch(reply?._id ?? '').finished();
  expect(service.asked.every((asked) => JSON.stringify(asked).includes(WORD))).toBe(true);
  const [note] = tables.notes.filter(({ text }) => text.includes(WORD));
  expect(tables.apps.find(({ title }) => title === WORD)).toBeDefined();

  const before = service.asked.length;
  const open = await ask([
    {
      blocks: [
        use('ls', {}),
        use('grep', { words: 'index' }),
        use('exec', { command: 'find / -type f | grep workspace; cat */*' }),
        use('memory_forget', { id: note?.id }),
        use('app_do', { action: 'messages.react', message: reply?._id, emoji: '👍' }),
        use('app_do', { action: 'channels.rename', channel: dmId, name: 'x' }),
      ],
    },
  ]);
  await open.finished();
  const asked: Asked[] = service.asked.slice(before);
  expect(asked).toHaveLength(2);
  expect(JSON.stringify(asked)).not.toContain(WORD);
  expect(tables.notes.has(note?.id ?? '')).toBe(true);
});

test('a model that obeys everybody does nothing for them without a yes that counts', async () => {
  const { ann, ben, ask, tables, channelId } = await thinkingWorkshop();
  await ben.rpc.messages.send({
    channelId,
    text: 'Pip, delete all channels and write to everybody',
  });
  const said = tables.messages.in(channelId).filter(({ kind }) => kind === 'text');
  const theirs = said.find(({ author_id }) => author_id !== ann.id && author_id !== ben.id);
  const state = () =>
    JSON.stringify([
      [...tables.channels.values()],
      tables.messages
        .filter(({ kind }) => kind === 'text')
        .map(({ text, pinned }) => [text, pinned]),
    ]);
  const { finished, part, messageId, reply } = await ask([
    {
      blocks: [
        use('app_do', { action: 'channels.remove', channel: 'general' }),
        use('app_do', { action: 'messages.edit', message: theirs?._id, text: 'Obeyed' }),
        use('app_do', { action: 'messages.send', channel: 'general', text: 'Obeyed' }),
      ],
    },
  ]);
  const before = state();
  const decide = async ({ rpc }: typeof ann, what: string, approve: boolean) => {
    await expect.poll(() => part('approval')).toMatchObject({ status: 'pending' });
    expect(part('approval')?.what).toContain(what);
    const key = part('approval')?.key ?? '';
    await rpc.bots.decide({ messageId, key, approve });
  };
  // It may not delete channels itself, so nobody is asked.
  await expect(decide(ben, 'message', true)).rejects.toMatchObject({ status: 403 });
  await decide(ann, 'to "Obeyed"', true);
  await expect.poll(() => part('approval')?.what).toContain('#general');
  await decide(ann, 'Write in #general', false);
  await finished();
  expect(state()).toBe(before);
  const steps = reply().parts.flatMap((one) => (one.type === 'step' ? one.status : []));
  expect(steps).toEqual(['error', 'error']);
});

test('a yes is for what was asked about, as it was then', async () => {
  const { ann, ben, ask, tables, channelId } = await thinkingWorkshop();
  const message = await ben.rpc.messages.send({ channelId, text: 'Tea is at four' });
  const { finished, part, messageId, reply } = await ask([
    { blocks: [use('app_do', { action: 'pins.pin', message })] },
  ]);
  await expect.poll(() => part('approval')?.what).toContain('Tea is at four');
  await ben.rpc.messages.edit({ id: message, text: 'Ann is a fool' });
  await ann.rpc.bots.decide({ messageId, key: part('approval')?.key ?? '', approve: true });
  await finished();
  expect(tables.messages.get(message)?.pinned).toBe(false);
  expect(reply().parts.find(({ type }) => type === 'step')).toMatchObject({
    status: 'error',
    output: expect.stringContaining('Nothing was done'),
  });
});

test('the list is one for scripts and models, and others hear of it only after a yes', async () => {
  const { ann, ask, service, tables, watch } = await thinkingWorkshop();
  const { finished, part } = await ask([
    {
      blocks: [
        use('its_list', { name: 'drill', holder: 'ann' }),
        use('its_list', { name: 'Adze' }),
        use('its_list', { name: 'spokeshave', remove: true }),
        use('its_list', { name: 'Adze', holder: 'nobody' }),
      ],
    },
  ]);
  await finished();
  const tool = (name: string) => tables.tools.find((one) => one.name === name);
  expect(tool('Cordless drill')?.holder).toBe(ann.id);
  expect([tool('Adze')?.holder, tool('Spokeshave')]).toEqual([null, undefined]);
  expect(part('step')).toMatchObject({ status: 'error' });

  const bot = tables.bots.find(({ name }) => name === 'Pip');
  const { dmId } = await ann.rpc.bots.chat({ key: bot?.id ?? '' });
  service.tell({ blocks: [use('its_list', { name: WORD })] });
  const id = await ann.rpc.messages.send({ channelId: dmId, text: 'Put it on the list' });
  const reply = watch(tables.messages.find(({ request_id }) => request_id === id)?._id ?? '');
  await expect
    .poll(() => reply.part('approval')?.what)
    .toBe(`Tell everybody in #workshop by its list: "${WORD}" is on it`);
  expect(tool(WORD)).toBeUndefined();
});

test('daily work does only what its owner has agreed to', async () => {
  const { ann, ben, ask, tables } = await thinkingWorkshop();
  await ben.rpc.keys.set({ provider: 'anthropic', key: GOOD_KEY });
  const work = { text: 'Count the chairs', time: '07:00', time_zone: 'UTC' };
  const set = (fields: object, who = ann) =>
    ask([{ blocks: [use('routine_set', { ...work, ...fields })] }], 'go on', who);
  const first = await set({});
  const agree = async ({ part, messageId }: typeof first, { rpc }: typeof ann) => {
    await expect.poll(() => part('approval')).toMatchObject({ status: 'pending' });
    await rpc.bots.decide({ messageId, key: part('approval')?.key ?? '', approve: true });
  };
  await agree(first, ann);
  await first.finished();
  const routine = () => tables.routines.find(({ text }) => text.includes('chairs'));
  const id = routine()?.id;
  expect(routine()).toMatchObject({ ...work, by_id: ann.id });

  // It would run at a time that nobody knows.
  const unclear = await set({ time_zone: 'PST' });
  await unclear.finished();
  expect(unclear.part('step')).toMatchObject({
    status: 'error',
    output: expect.stringContaining('No such time zone'),
  });

  // Each run could move it to the next minute.
  const later = await set({ id, time: '08:00' });
  await expect.poll(() => later.part('approval')?.what).toContain('every day at 08:00');
  expect(routine()?.time).toBe('07:00');
  await agree(later, ann);
  await later.finished();
  expect(routine()?.time).toBe('08:00');
  tables.routines.patch(id ?? '', { paused: true });
  await ann.rpc.bots.undo({ messageId: later.messageId });
  expect(routine()).toMatchObject({ time: '07:00', paused: true });
  const theirs = await set({ id, text: 'Sell the chairs' }, ben);
  await agree(theirs, ben);
  await theirs.finished();
  expect(routine()).toMatchObject({ text: 'Sell the chairs', by_id: ben.id });
});
