import { expect, test } from 'vitest';
import { createSentAnswers } from '#realtime/sent-answers.ts';

test('an answer comes in whole, though rows that stay are sent once', () => {
  const [here, there] = [createSentAnswers(), createSentAnswers()];
  /** How much went over the socket. */
  function send(answer: unknown, id = 'q1') {
    const short = here.shorten(id, answer);
    if (short === undefined) return 0;
    const sent = JSON.stringify(short);
    expect(there.complete(id, JSON.parse(sent))).toEqual(answer);
    return sent.length;
  }

  const step = (id: number, output = 'output '.repeat(10)) => ({ id: `s${id}`, output });
  const steps = Array.from({ length: 1_000 }, (_, id) => step(id));
  const answer = { working: true, name: 'Pip', names: ['a', 'b'], shown: { steps } };
  expect(send(answer)).toBeGreaterThan(70_000);
  expect(send(structuredClone(answer))).toBe(0);

  // The newest is finished, one more has begun, an old one is cut and the oldest is gone.
  steps.push(step(1_000, ''));
  steps.splice(0, 1);
  steps[300] = step(301, '');
  steps[998] = step(999, 'done');
  expect(send(answer)).toBeLessThan(300);
  expect(send({ ...answer, names: ['b', 'c', 'a', 'b'], shown: { steps: [] } })).toBeLessThan(200);

  expect(send(steps, 'q2')).toBeGreaterThan(70_000);
  expect(send([...steps].reverse().slice(0, 20), 'q2')).toBeLessThan(500);
  expect(send(null, 'q2')).toBe(4);
  expect(send(null, 'q2')).toBe(0);

  // Asked for anew, it comes whole.
  for (const end of [here, there]) end.forget('q1');
  expect(send(answer)).toBeGreaterThan(70_000);
});
