import { expect, test } from 'vitest';
import type { ProjectRecord } from '#backend/records/project.ts';
import { createAnswers } from '#src/projects/questions/answers.ts';

test('an answer that somebody begins outlives the program, until it is sent', async () => {
  const kept = new Map<string, string>();
  const start = () =>
    createAnswers({
      answer: async () => {},
      read: async () => undefined,
      me: () => 'ann',
      drafts: {
        getDraft: (place) => kept.get(place) ?? '',
        saveDraft: (place, text) => void kept.set(place, text),
      },
    });
  const question = { id: 'q', version: 1 } as ProjectRecord;
  start().write(question, 'Bone glue');

  const answers = start();
  expect(answers.of(question).draft).toBe('Bone glue');
  await answers.send('project', question);
  expect(start().of(question).draft).toBe('');
});
