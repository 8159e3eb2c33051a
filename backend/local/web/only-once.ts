import type { IncomingMessage } from 'node:http';
import type { Answer } from '#backend/local/web/answer.ts';

/** Browsers try again at once. */
const AGAIN_MS = 10_000;

/** Gives a request that comes a second time the answer of the first, by the mark that it bears. */
export function createOnce() {
  const answers = new Map<string, Promise<Answer>>();
  return ({ headers }: IncomingMessage, work: () => Promise<Answer>): Promise<Answer> => {
    const [mark] = /; once=[\w-]+$/.exec(headers['content-type'] ?? '') ?? [];
    const key = `${headers.authorization}${mark}`;
    const known = mark && answers.get(key);
    if (known) return known;
    const answer = work();
    if (!mark) return answer;
    answers.set(key, answer);
    const forget = () => void setTimeout(() => answers.delete(key), AGAIN_MS).unref();
    answer.then(forget, forget);
    return answer;
  };
}
