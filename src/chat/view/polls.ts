/*
 * Starts, votes in and closes polls, with a message of its own for the failure of each. Only
 * starting goes through makeOnce, which is given a way to find the poll among the channel's latest
 * messages.
 */
import { telling } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import type { NewPoll } from '#storybook/src/components/app/poll/poll-form.ts';

/** How many messages are looked through for a poll whose answer got lost. */
const LOOK_BACK = 50;

export const startPoll = (channelId: string, poll: NewPoll) =>
  telling(
    makeOnce(['poll', channelId, poll], {
      make: () => rpc.messages.poll({ channelId, ...poll }),
      list: async () => (await rpc.messages.list({ channelId, limit: LOOK_BACK }))?.messages ?? [],
      find: ({ id, text, poll: found }) => {
        const answers = found?.answers.map((answer) => answer.text);
        // The answers are compared as joined text, so their order counts: "Yes,No" isn't "No,Yes".
        // A message with the same text but other answers isn't taken for the poll.
        const same = text === poll.question && `${answers}` === `${poll.answers}`;
        return same ? id : undefined;
      },
    }),
    "Couldn't start the poll.",
  );

export const vote = (id: string, answer: number) =>
  telling(rpc.messages.vote({ id, answer }), "Couldn't save your vote.");

export const closePoll = (id: string) =>
  telling(rpc.messages.closePoll({ id }), "Couldn't end the poll.");
