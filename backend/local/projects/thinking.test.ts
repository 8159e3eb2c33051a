import { expect, test } from 'vitest';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';

const use = (name: string, input: unknown) => ({ use: name, input });

test("a model works on tickets with the project's tools, and hears what it is answered", async () => {
  const { backend, service, ann } = await thinkingWorkshop();
  const groupId = backend.channel('Repair café, March');
  const read = async () => (await ann.rpc.projects.get({ groupId }))?.records ?? [];
  const find = async (title: string) => (await read()).find((record) => record.title === title);

  // Its coordinator hears everything that is said there.
  service.tell(
    {
      blocks: [
        use('project_record', { title: 'Benches', detail: 'Six of them' }),
        use('team_start', { title: 'Benches', ticket: 'benches' }),
      ],
    },
    { blocks: ['They are being made.'] },
    {
      blocks: [
        use('project_record', { kind: 'question', title: 'Which wood?', ticket: 'benches' }),
      ],
    },
    { blocks: ['I wait for your word.'] },
    { blocks: [use('project_record', { key: 'benches', status: 'done' })] },
    { blocks: ['Made of oak.'] },
  );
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
  expect(JSON.stringify(service.asked.at(-2)?.messages)).toContain('Which wood? Oak, please');
  // It was told all there was to tell, once.
  expect(service.asked).toHaveLength(6);
});
