/*
 * Puts the question views into four regions of a project's screen: composer, pills, worker and
 * answer.
 */
import {
  AnswerForm,
  ChatQuestions,
  QuestionCounter,
  WorkerQuestions,
} from '#src/projects/questions/views.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const projectQuestions: Feature = {
  projectComposer: { questions: ChatQuestions },
  projectPills: { questions: QuestionCounter },
  projectWorker: { questions: WorkerQuestions },
  projectAnswer: { answer: AnswerForm },
};
