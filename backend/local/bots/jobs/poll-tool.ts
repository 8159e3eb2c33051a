/*
 * Defines the tool by which a poll is started. The schema bounds the question and the answers,
 * `asks` words the request with every answer in it, and `run` passes the checked input on to the
 * backend's `messages.poll`.
 */
import { z } from 'zod';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool } from '#backend/local/replies/tool.ts';

const answer = plainWords.max(80);

export const pollTool = {
  poll_start: botTool({
    text: 'Starts a poll where you answer, with two to ten answers to pick from.',
    input: z.object({
      question: plainWords.max(300),
      answers: z.array(answer).min(2).max(10),
      multi: z.boolean().default(false).describe('Whether people may pick several'),
    }),
    arg: ({ question }) => question,
    asks: ({ question, answers }) => ({
      what: `Start the poll “${question}” with ${answers.map((each) => `“${each}”`).join(', ')}`,
    }),
    // Runs in the name of `by`, or of the asker where nobody else is given.
    run(poll, { backend, placeId, asker, by = asker, bot }) {
      backend.run(by, 'messages.poll', { channelId: placeId, ...poll }, bot);
      return 'It has started.';
    },
  }),
};
