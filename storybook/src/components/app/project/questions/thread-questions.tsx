/*
 * Shows the questions of a bot above its chat. ProjectThreadQuestions is the frame: it scrolls,
 * guards the whole group and leaves each question to a function from its parent. Question draws
 * one of them from the record and an AnswerState, which holds the draft, the answer under way and
 * the error, so nothing typed is stored here.
 */
import { ArrowUpRight, CircleHelp } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import type { AnswerState } from '#storybook/src/components/app/project/questions/answer-state.ts';
import { DecisionAnswer } from '#storybook/src/components/app/project/questions/decision-answer.tsx';
import {
  DecisionChoices,
  HUNG_LETTERS,
} from '#storybook/src/components/app/project/questions/decision-choices.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useSteady } from '#storybook/src/hooks/use-steady.ts';

/** Where a question comes from, and how to get there. */
export type DecisionSource = { label: string; onOpen?: (() => void) | undefined };

type ThreadQuestionsProps = {
  readonly questions: readonly ProjectRecord[];
  /** Shows one of them. */
  readonly children: (question: ProjectRecord) => ReactNode;
};

/** What a bot asks, across the top of its chat. */
export function ProjectThreadQuestions({ questions, children }: ThreadQuestionsProps) {
  // Gives a text like "a@1,b@3", which changes when a question is added, removed, moved or edited,
  // and stays equal across other renders, as a new array would not.
  const asked = questions.map(({ id, version }) => `${id}@${version}`).join();
  const { steady, guard } = useSteady(asked);
  // Stands after the hook, which has to run on each render, also without questions.
  if (!questions.length) return null;
  // The map calls the parent's function directly, so the elements it returns need their own keys.
  return (
    <fieldset
      {...guard}
      aria-disabled={!steady || undefined}
      className="max-h-1/2 min-w-0 shrink-0 divide-y overflow-y-auto overscroll-contain border-b bg-card"
    >
      {questions.map(children)}
    </fieldset>
  );
}

type QuestionProps = {
  readonly bot: string;
  readonly source?: DecisionSource | undefined;
  readonly question: ProjectRecord;
  /**
   * With false the question can be read, but neither choices nor field are drawn.
   */
  readonly canAnswer: boolean;
  readonly answer: AnswerState;
};

/**
 * Unlike the card, it offers the text field even beside choices. Both lock while `sending` is set,
 * and a choice with that same text shows as picked.
 */
export function Question({ bot, source, question, canAnswer, answer }: QuestionProps) {
  const { title, detail, choices } = question;
  const { draft, sending, error, onWrite, onSend } = answer;
  return (
    <fieldset
      aria-label={`${bot} asks`}
      className="grid min-w-0 grid-cols-1 gap-2 py-3 ps-text-edge pe-margin"
    >
      <p className="-ms-7.5 flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
        <CircleHelp aria-hidden="true" className="me-2.5 size-3.5 text-warning" />
        {bot} asks
        {source && (
          <>
            {' · '}
            {source.onOpen ? (
              <Button variant="link" size="sm" onClick={source.onOpen} className="min-w-0 px-0">
                <span className="truncate">{source.label}</span>
                <ArrowUpRight aria-hidden="true" />
              </Button>
            ) : (
              source.label
            )}
          </>
        )}
      </p>
      <h2 dir="auto" className="wrap-anywhere font-semibold text-read">
        {title}
      </h2>
      {detail && (
        <p dir="auto" className="wrap-anywhere whitespace-pre-wrap text-muted-foreground text-note">
          {detail}
        </p>
      )}
      {canAnswer && (
        <>
          <div className={`${HUNG_LETTERS} empty:hidden`}>
            <DecisionChoices
              question={question}
              disabled={sending !== undefined}
              picked={sending}
              onPick={onSend}
            />
          </div>
          <DecisionAnswer
            label={`Answer ${bot}: ${title}`}
            placeholder={choices?.length ? 'Or type your own answer…' : undefined}
            value={draft}
            onChange={onWrite}
            pending={sending !== undefined}
            onSend={onSend}
          />
        </>
      )}
      {error && <AnswerError>{error}</AnswerError>}
    </fieldset>
  );
}

/**
 * The alert role has screen readers announce a failed answer when it appears.
 */
export const AnswerError = ({ children }: { children: string }) => (
  <p role="alert" className="wrap-anywhere text-destructive text-note">
    {children}
  </p>
);
