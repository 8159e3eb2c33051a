/*
 * Lists a question's choices as buttons and reports the text of the one pressed, not its index.
 * The parent sends it and passes it back as `picked`, which marks that button while `disabled`
 * fades the others. Letters, consequences and the recommendation are all matched to a choice by
 * its index.
 */
import { Check } from 'lucide-react';
import { useId } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * DecisionCards counts its keys from A by character code, so these must run from A without gaps to
 * match what a key picks. A fifth choice would show no letter.
 */
export const LETTERS = 'ABCD';

/** Their letters stand before the text edge, in the column of the faces. */
export const HUNG_LETTERS = 'ms-[calc(-1*(1.5rem+0.6875rem))]';

type DecisionChoicesProps = {
  readonly question: Pick<ProjectRecord, 'choices' | 'recommended' | 'consequences'>;
  readonly disabled?: boolean;
  /**
   * Compared by text, so the choices of one question must differ; the text is also the key of each
   * row.
   */
  readonly picked?: string | undefined;
  readonly onPick: (choice: string) => void;
};

/** The answers that a bot offers, each with its letter and what it leads to. */
export function DecisionChoices({ question, disabled, picked, onPick }: DecisionChoicesProps) {
  const { choices = [], recommended, consequences = [] } = question;
  // Keeps the ids of the consequences apart when several questions are on the page.
  const id = useId();
  // Drawing nothing at all lets the wrapper in Question count as empty and hide.
  if (!choices.length) return null;
  return (
    <ol aria-label="Choices" data-agent-hidden="" className="-mx-2">
      {choices.map((choice, index) => {
        const isPicked = choice === picked;
        // Where there is none, the button points to no description.
        const consequence = consequences[index];
        return (
          <li key={choice}>
            <button
              type="button"
              aria-pressed={isPicked}
              aria-describedby={consequence && `${id}-${index}`}
              disabled={disabled}
              onClick={() => onPick(choice)}
              className={cn(
                'group/choice grid w-full grid-cols-[1.5rem_minmax(0,1fr)] gap-x-2.75 rounded-md px-2 py-1.5 text-start transition-colors focus-visible:-outline-offset-2 enabled:hover:bg-accent',
                disabled && !isPicked && 'opacity-55',
              )}
            >
              <span
                aria-hidden="true"
                className={cn(
                  '-mt-0.5 grid size-6 place-items-center rounded-[7px] font-semibold text-caption text-muted-foreground inset-ring inset-ring-edge group-hover/choice:text-foreground',
                  isPicked && 'bg-primary text-primary-foreground inset-ring-primary',
                )}
              >
                {LETTERS[index]}
              </span>
              <span className="min-w-0">
                <span className="flex flex-wrap items-center gap-x-2 font-medium">
                  <span dir="auto" className="wrap-anywhere">
                    {choice}
                  </span>
                  {recommended === index && (
                    <Badge className="bg-primary-soft text-primary">Recommended</Badge>
                  )}
                  {isPicked && (
                    <Check role="img" aria-label="Picked" className="size-3.5 text-primary" />
                  )}
                </span>
                {consequence && (
                  <span
                    id={`${id}-${index}`}
                    dir="auto"
                    className="wrap-anywhere block text-muted-foreground text-note"
                  >
                    {consequence}
                  </span>
                )}
              </span>
            </button>
          </li>
        );
      })}
    </ol>
  );
}
