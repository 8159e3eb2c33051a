import { useEffect, useSyncExternalStore } from 'react';
import { type ProjectRecord, whyClosed } from '#backend/records/project.ts';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { rpc, sockets } from '#src/lib/backend/link.ts';
import { createAnswers } from '#src/projects/questions/answers.ts';
import { getProject, refetchProject } from '#src/projects/use-project.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { AnswerState } from '#storybook/src/components/app/project/questions/answer-state.ts';
import { offerWords, tellLoss } from '#storybook/src/lib/offer-words.ts';

export const answers = createAnswers({
  answer: (input) => rpc.projects.answer(input),
  async read(groupId, id) {
    await refetchProject(groupId);
    return questionNow(groupId, id);
  },
  me: () => getPlace().me?.id,
  late: tellLoss,
  drafts: { getDraft, saveDraft },
});

sockets.onAccountChange(answers.forget);

/** One's own answer to a question, the same in all places that show it. */
export function useAnswer(groupId: string, question: ProjectRecord): AnswerState {
  const { id } = question;
  useEffect(() => () => letGo(groupId, id), [groupId, id]);
  const { draft, sending, error } = useSyncExternalStore(answers.subscribe, () =>
    answers.of(question),
  );
  return {
    ...{ draft, sending, error },
    onWrite: (text) => answers.write(question, text),
    onSend: (text) => void answers.send(groupId, question, text),
  };
}

const questionNow = (groupId: string, id: string) =>
  getProject(groupId).data?.records.find((record) => record.id === id);

/** Offers what was begun, where the question went because others were faster. */
function letGo(groupId: string, id: string) {
  const question = questionNow(groupId, id);
  if (!question || question.status === 'pending') return;
  const { draft, sending } = answers.of(question);
  // What is on its way is told of by its own answer.
  if (!draft || sending !== undefined) return;
  answers.write(question, '');
  offerWords(whyClosed(question), draft);
}
