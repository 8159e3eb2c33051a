import { expect, test } from 'vitest';
import type { ProjectRecord } from '#backend/records/project.ts';
import { RpcError } from '#realtime/rpc.ts';
import { createAnswers } from '#src/projects/questions/answers.ts';

test('an answer that somebody begins outlives the program, until it is sent', async () => {
  const kept = new Map<string, string>();
  const start = () =>
    createAnswers({
      answer: async () => {},
      read: async () => undefined,
      me: () => 'ann',
      late: () => {},
      drafts: {
        getDraft: (place) => kept.get(place) ?? '',
        saveDraft: (place, text) => void kept.set(place, text),
      },
    });
  const question = { id: 'q', version: 1 } as ProjectRecord;
  start().write(question, 'Bone glue');

  // A second store begins with no answers of its own, so the draft can only come from the shared
  // map.
  const answers = start();
  expect(answers.of(question).draft).toBe('Bone glue');
  // Without words of its own, send takes the draft, and success saves an empty one over it.
  await answers.send('project', question);
  expect(start().of(question).draft).toBe('');
});

test.each(['', 'Red, I think'])(
  'who picks an answer too late is told so, with "%s"',
  async (draft) => {
    const told: string[] = [];
    const answers = createAnswers({
      async answer() {
        throw new RpcError(409, { code: 'ANSWERED', message: 'bob has answered this already.' });
      },
      read: async () => undefined,
      me: () => 'ann',
      late: (...words) => told.push(...words),
      drafts: { getDraft: () => '', saveDraft: () => {} },
    });
    const question = { id: 'q', version: 1 } as ProjectRecord;
    answers.write(question, draft);
    expect(await answers.send('project', question, 'Blue')).toBe(false);
    // What is handed back is the draft, not the "Blue" that was picked.
    expect(told).toEqual(['bob has answered this already.', draft]);
    expect(answers.of(question)).toEqual({ draft: '' });
  },
);
