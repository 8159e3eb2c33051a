/*
 * Writes to a project while its bots rest, lets them go on and checks which messages are still
 * answered. Each test sets up its own workshop, where `service.asked` holds the requests made to
 * the model and rows of kind "bot" are the answers. Answers arrive after the call that caused them
 * has returned, so the checks poll for them.
 */
import { expect, test } from 'vitest';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';

test('bots that rested answer once what still waits when they go on', async () => {
  const { backend, service, ann, ben, tables } = await thinkingWorkshop();
  const groupId = backend.channel('Repair café, March');
  const setPaused = (paused: boolean) => ann.rpc.groups.setPaused({ groupId, paused });
  const write = ({ rpc }: typeof ann, text: string, replyTo?: string) =>
    rpc.messages.send({ channelId: groupId, text, replyTo });
  const count = () => tables.messages.in(groupId).filter(({ kind }) => kind === 'bot').length;
  const titles = async () =>
    (await ann.rpc.projects.get({ groupId }))?.records.map(({ title }) => title).join() ?? '';

  const before = count();
  await setPaused(true);
  await write(ann, 'We lack benches');
  // Removed before the bots go on, so it must not be answered.
  await write(ann, 'Never mind the soup').then((id) => ann.rpc.messages.remove({ id }));
  // The inner `write` runs first and gives the id that Ben replies to. Ann's question thereby has
  // its answer from a person and waits for none.
  await write(ben, 'On Friday', await write(ann, 'When do we meet?'));
  await write(ann, 'Six of them');
  // Ben has no model, whose script takes one wish at a time.
  await write(ben, 'suggest a poster');
  await write(ben, '- Find a hall');
  // Going on, resting and going on again at once must not bring the answers twice.
  await setPaused(false);
  await setPaused(true);
  await setPaused(false);

  // One answer for Ann's two open messages together and one for each of Ben's two wishes.
  await expect.poll(count).toBe(before + 3);
  await expect.poll(titles).toMatch(/a poster.*Find a hall|Find a hall.*a poster/);
  await expect.poll(() => service.asked.length).toBe(1);
  const asked = JSON.stringify(service.asked[0]?.messages);
  expect(asked).toContain('Others have written since');
  // `JSON.stringify` writes a line break as a backslash and an "n", hence the doubled backslashes.
  // The quote at the end shows that nothing follows "Six of them", neither the removed message nor
  // the answered question.
  expect(asked).toContain('ann asks you:\\nWe lack benches\\n\\nSix of them"');
  await expect.poll(() => tables.messages.unfinished.size).toBe(0);

  await setPaused(true);
  await write(ann, 'And lamps');
  await setPaused(false);
  await expect.poll(() => service.asked.length).toBe(2);
  // One more than before: only "And lamps" was waiting, and the earlier messages aren't answered
  // again.
  expect(count()).toBe(before + 4);
});

test('a project that rests since before this was kept goes on without old answers', async () => {
  const { backend, service, ann, ben, tables } = await thinkingWorkshop();
  const { setPaused, setArchived } = ann.rpc.groups;
  const groupId = backend.channel('Repair café, March');
  const write = ({ rpc }: typeof ann, text: string) =>
    rpc.messages.send({ channelId: groupId, text });
  const answers = () =>
    tables.messages
      .in(groupId)
      .flatMap(({ kind, request_id }) => (kind === 'bot' ? request_id : []));
  // Two ways to rest, each with the call that ends it: a pause, and an archived group, where
  // `rests` is set as well.
  const goOn = [
    { rests: false, resume: () => setPaused({ groupId, paused: false }) },
    { rests: true, resume: () => setArchived({ groupId, archived: false }) },
  ];
  for (const { rests, resume } of goOn) {
    const before = answers();
    // As the rows of then are.
    tables.projects.patch(groupId, { paused: true, rests });
    tables.channels.patch(groupId, { bot_archived: rests });
    for (const text of ['We lack benches', 'And lamps']) await write(ann, text);
    await write(ben, 'suggest a poster');
    await resume();
    // The clock comes to this last.
    await ann.rpc.groups.restartCoordinator({ groupId });
    // Waits until the restart has been dealt with. Comparing sooner could pass merely because an
    // unwanted answer hadn't come yet.
    await expect.poll(() => tables.projects.get(groupId)?.restart_by).toBeUndefined();
    expect(answers()).toEqual(before);
    const id = await write(ann, 'What now?');
    // Only the message written after the rest gets an answer, and its id comes last.
    await expect.poll(answers).toEqual([...before, id]);
    await expect.poll(() => tables.messages.unfinished.size).toBe(0);
    expect(tables.projects.get(groupId)).toMatchObject({ paused: false });
  }
  // One request for each way of resting, so the old messages never reached the model.
  expect(service.asked).toHaveLength(goOn.length);
});

test('what a bot wrote in the name of somebody takes no answer from them', async () => {
  const { backend, service, ann, tables, watch } = await thinkingWorkshop();
  const groupId = backend.channel('Repair café, March');
  const write = (text: string) => ann.rpc.messages.send({ channelId: groupId, text });
  // Scripts the bot to ask for sending "Hello" in Ann's name, which waits for her approval.
  service.tell({ blocks: [{ use: 'app_do', input: { action: 'messages.send', text: 'Hello' } }] });
  const id = await write('Greet them for me');
  const reply = watch(tables.messages.find(({ request_id }) => request_id === id)?._id ?? '');
  await expect.poll(() => reply.part('approval')?.what).toContain('Hello');

  await ann.rpc.groups.setPaused({ groupId, paused: true });
  await write('We lack benches');
  const key = reply.part('approval')?.key ?? '';
  // Approved during the pause, so "Hello" comes after "We lack benches", which is still waiting.
  await ann.rpc.bots.decide({ messageId: reply.messageId, key, approve: true });
  await reply.finished();
  // Counted once the approved reply has finished, so its own requests don't mix with the one
  // expected next.
  const asked = service.asked.length;
  await ann.rpc.groups.setPaused({ groupId, paused: false });
  await expect.poll(() => service.asked.length).toBe(asked + 1);
  // The closing quote right after "benches" shows that "Hello" isn't taken for something Ann asks.
  expect(JSON.stringify(service.asked.at(-1)?.messages)).toContain('asks you:\\nWe lack benches"');
});
