import { expect, test } from 'vitest';
import type { Asked, Told } from '#backend/local/testing/fake-model-service.ts';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';

const use = (name: string, input: unknown) => ({ use: name, input });

test("a model works on tickets with the project's tools, and hears what it is answered", async () => {
  const { backend, service, ann } = await thinkingWorkshop();
  const groupId = backend.channel('Repair café, March');
  const read = async () => (await ann.rpc.projects.get({ groupId }))?.records ?? [];
  const find = async (title: string) => (await read()).find((record) => record.title === title);

  /** Coordinator and worker ask side by side, in any order. */
  const think = ({ messages }: Asked): Told => {
    const asked = JSON.stringify(messages);
    const isFirst = messages.length === 1;
    if (!asked.includes('Work on the ticket')) {
      const ticket = use('project_record', { title: 'Benches', detail: 'Six of them' });
      const start = use('team_start', { title: 'Benches', ticket: 'benches' });
      return { blocks: isFirst ? [ticket, start] : ['They are being made.'] };
    }
    if (asked.includes('Oak, please')) {
      const done = use('project_record', { key: 'benches', status: 'done' });
      return { blocks: [isFirst ? done : 'Made of oak.'] };
    }
    const question = { kind: 'question', title: 'Which wood?', ticket: 'benches' };
    return { blocks: [isFirst ? use('project_record', question) : 'I wait for your word.'] };
  };
  service.tell(...Array(6).fill(think));
  // A coordinator that thinks hears everything that is said there.
  await ann.rpc.messages.send({ channelId: groupId, text: 'We lack somewhere to sit' });
  await expect.poll(() => find('Which wood?')).toMatchObject({ status: 'pending' });
  const asked = await find('Which wood?');
  const answer = { groupId, recordId: asked?.id ?? '', version: asked?.version ?? 0 };
  await ann.rpc.projects.answer({ ...answer, text: 'Oak, please' });

  await expect.poll(() => find('Benches')).toMatchObject({ status: 'done' });
  const team = async () => (await ann.rpc.projects.get({ groupId }))?.team;
  await expect
    .poll(async () => (await team())?.find(({ task }) => task === 'Benches'))
    .toMatchObject({ status: 'done', lastSaid: 'Made of oak.' });
  expect(JSON.stringify(service.asked)).toContain('Which wood? Oak, please');
  // It was told all there was to tell, once.
  expect(service.asked).toHaveLength(6);
});
