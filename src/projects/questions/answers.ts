/** What somebody answers to the questions of bots, whichever view they write it in. */
import type { ProjectRecord } from '#backend/records/project.ts';
import { createWatchers } from '#common/watchers.ts';
import { RpcError } from '#realtime/rpc.ts';
import type { Drafts } from '#src/drafts/create-drafts.ts';
import { noAnswer, sayError } from '#src/lib/backend/failures.ts';

type Answer = {
  draft: string;
  /** The text that is on its way. */
  sending?: string;
  error?: string;
  /** The version of the question that is answered, though the project may not know yet. */
  done?: number;
};

type Sources = {
  answer(input: {
    groupId: string;
    recordId: string;
    text: string;
    version: number;
  }): Promise<void>;
  /** The question as the backend has it now. */
  read(groupId: string, id: string): Promise<ProjectRecord | undefined>;
  me(): string | undefined;
  /** Tells that somebody else was first, with what was begun. */
  late(told: string, draft: string): void;
  /** Where what is begun outlives the program. */
  drafts: Pick<Drafts, 'getDraft' | 'saveDraft'>;
};

const NONE: Answer = { draft: '' };
const keyOf = ({ id }: ProjectRecord) => `answer:${id}`;
const FAILED = 'Couldn’t send your answer. Try again.';

export function createAnswers({ answer, read, me, late, drafts }: Sources) {
  const watchers = createWatchers();
  /** By question. */
  const answers = new Map<string, Answer>();

  function of(question: ProjectRecord): Answer {
    const draft = answers.has(question.id) ? '' : drafts.getDraft(keyOf(question));
    // Nobody is told: whoever asks for the first time sees no change.
    if (draft) answers.set(question.id, { draft });
    return answers.get(question.id) ?? NONE;
  }

  function set(question: ProjectRecord, next: Answer) {
    answers.set(question.id, next);
    drafts.saveDraft(keyOf(question), next.draft);
    watchers.notify();
  }

  /** Whether an answer got through whose confirmation was lost. */
  async function arrived(groupId: string, { id }: ProjectRecord, text: string): Promise<boolean> {
    const last = (await read(groupId, id).catch(() => undefined))?.responses.at(-1);
    return last?.by === me() && last?.text === text;
  }

  return {
    subscribe: watchers.add,
    of,
    isDone: (question: ProjectRecord) => of(question).done === question.version,

    write(question: ProjectRecord, draft: string) {
      const { error: _, ...held } = of(question);
      set(question, { ...held, draft });
    },

    /** Tells whether it went out. A failure stands with the question, and the draft stays. */
    async send(groupId: string, question: ProjectRecord, words?: string): Promise<boolean> {
      const { draft, sending, done } = of(question);
      const text = words ?? draft.trim();
      if (sending !== undefined || done === question.version || !text.trim()) return false;
      set(question, { draft, sending: text });
      try {
        const { id: recordId, version } = question;
        await answer({ groupId, recordId, text, version });
      } catch (failure) {
        if (failure instanceof RpcError && failure.code === 'ANSWERED') {
          // The question is gone, and would take this along.
          set(question, NONE);
          late(failure.message, draft);
          return false;
        }
        if (!(noAnswer(failure) && (await arrived(groupId, question, text)))) {
          set(question, { draft, error: sayError(failure, FAILED) });
          return false;
        }
      }
      set(question, { draft: '', done: question.version });
      return true;
    },

    /** Another person is signed in. */
    forget() {
      answers.clear();
      watchers.notify();
    },
  };
}
