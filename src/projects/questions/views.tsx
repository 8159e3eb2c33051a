/** The questions of bots, wherever a project shows them. */
import type { ProjectRecord } from '#backend/records/project.ts';
import { useCarousel } from '#src/projects/questions/carousel.ts';
import { answers, useAnswer } from '#src/projects/questions/own-answers.ts';
import { sourceOf } from '#src/projects/questions/source.ts';
import { useIsEditable, useProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { openChat } from '#src/projects/where/where.ts';
import {
  DecisionCards,
  DecisionPosition,
} from '#storybook/src/components/app/project/questions/decision-cards.tsx';
import { DecisionChoices } from '#storybook/src/components/app/project/questions/decision-choices.tsx';
import {
  ProjectThreadQuestions,
  Question,
} from '#storybook/src/components/app/project/questions/thread-questions.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Field, FieldError, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

type GroupProps = { groupId: string };

/** Above the composer of the project's own chat. */
export function ChatQuestions({ groupId }: GroupProps) {
  // What is left after the four named fields is position, count, direction and own. They travel
  // together as place and are spread onto DecisionCards, so their names have to stay those of its
  // props.
  const { question, pass, skip, move, ...place } = useCarousel(groupId);
  if (!question) return null;
  return (
    <OpenQuestion
      groupId={groupId}
      question={question}
      place={place}
      onMove={move}
      onPass={pass}
      onSkip={skip}
    />
  );
}

type OpenQuestionProps = GroupProps & {
  question: ProjectRecord;
  place: { position: number; count: number; direction: -1 | 0 | 1; own: boolean };
  onMove: (step: -1 | 1) => void;
  onPass: () => void;
  onSkip: () => void;
};

function OpenQuestion({ groupId, question, place, onMove, onPass, onSkip }: OpenQuestionProps) {
  // Undefined until the project's data is there; the card is then drawn without a source instead
  // of waiting for one.
  const source = useProject(groupId, ({ data }) => (data ? sourceOf(data, question) : undefined));
  const answer = useAnswer(groupId, question);
  // Held in a const of its own, so that the check below still counts for TypeScript inside the
  // onOpen callback, which runs later. A question with no thread has a label but no onOpen.
  const threadId = source?.threadId;
  return (
    <DecisionCards
      {...place}
      question={question}
      source={
        source && {
          label: source.label,
          onOpen: threadId
            ? () => moveIn(groupId, (where) => openChat(where, threadId))
            : undefined,
        }
      }
      canAnswer={useIsEditable(groupId)}
      answer={{
        ...answer,
        // Takes the place of the onSend that the spread brings, so it has to stand after it.
        // onPass runs only once the send has given something truthy; otherwise the same question
        // stays up.
        async onSend(text) {
          if (await answers.send(groupId, question, text)) onPass();
        },
      }}
      onMove={onMove}
      onSkip={onSkip}
    />
  );
}

/**
 * Has no early return as ChatQuestions has: position and count go on as they are, also when no
 * question is open.
 */
export function QuestionCounter({ groupId }: GroupProps) {
  const { position, count, move } = useCarousel(groupId);
  return <DecisionPosition position={position} count={count} onMove={move} />;
}

/** At the top of the chat of the bot that asks. */
export function WorkerQuestions({ groupId, botId }: GroupProps & { botId: string }) {
  // Matched by the id in by: of questions asked by a, b and a, a botId of a leaves the first and
  // the third, in the order that questions() gives.
  const questions = useProject(groupId, (project) =>
    project.questions().filter(({ by }) => by === botId),
  );
  // Empty while the project's data isn't there, and for a bot that isn't in the team, so the
  // questions needn't wait for the name.
  const name = useProject(
    groupId,
    ({ data }) => data?.team.find(({ id }) => id === botId)?.name ?? '',
  );
  return (
    <ProjectThreadQuestions questions={questions}>
      {(question) => (
        <WorkerQuestion key={question.id} groupId={groupId} bot={name} question={question} />
      )}
    </ProjectThreadQuestions>
  );
}

type WorkerQuestionProps = GroupProps & { bot: string; question: ProjectRecord };

/**
 * A component of its own because it calls hooks: called in the list's callback, their number would
 * change with the number of questions, which React doesn't allow. The key by record id keeps the
 * state of each with its question when another one goes.
 */
const WorkerQuestion = ({ groupId, bot, question }: WorkerQuestionProps) => (
  <Question
    bot={bot}
    question={question}
    canAnswer={useIsEditable(groupId)}
    answer={useAnswer(groupId, question)}
  />
);

/** Beside a question that is looked at by itself. */
export function AnswerForm({ groupId, recordId }: GroupProps & { recordId: string }) {
  // Looks only among questions(), so the form goes as soon as the record is no longer one of them.
  // useAnswer sits in OpenAnswerForm because it needs a question that exists.
  const question = useProject(groupId, (project) =>
    project.questions().find(({ id }) => id === recordId),
  );
  return question && <OpenAnswerForm groupId={groupId} question={question} />;
}

function OpenAnswerForm({ groupId, question }: GroupProps & { question: ProjectRecord }) {
  // onSend takes the text itself: the form hands it the draft, and DecisionChoices calls the same
  // function for a choice, past the draft.
  const { draft, sending, error, onWrite, onSend } = useAnswer(groupId, question);
  // Compared with undefined because sending holds a value, which also marks the picked choice.
  // While it is set, the choices, the field and the button are locked, so no second answer can
  // start from here.
  const busy = sending !== undefined;
  return (
    <form
      data-agent-hidden=""
      onSubmit={(submit) => {
        // Without this the browser would submit the form by itself and load the page anew.
        submit.preventDefault();
        // Here an answer has several lines, and may begin with blanks on purpose.
        onSend(draft);
      }}
      className="grid grid-cols-1 gap-2.5"
    >
      <DecisionChoices question={question} disabled={busy} picked={sending} onPick={onSend} />
      <Field invalid={!!error}>
        <FieldLabel>{question.choices?.length ? 'Or your own answer' : 'Your answer'}</FieldLabel>
        <Textarea
          id={`answer-${question.id}`}
          placeholder="Type your answer…"
          maxLength={8_000}
          dir="auto"
          value={draft}
          disabled={busy}
          onValueChange={onWrite}
        />
        {error && <FieldError>{`${error} Your draft is kept.`}</FieldError>}
      </Field>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
        <Button type="submit" size="sm" disabled={busy || !draft.trim()}>
          {busy ? 'Saving…' : 'Send answer'}
        </Button>
        <span className="text-muted-foreground text-note">
          Your answer goes to the bot that asked.
        </span>
      </div>
    </form>
  );
}
