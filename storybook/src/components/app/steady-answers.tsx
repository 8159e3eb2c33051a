import type { ComponentProps } from 'react';
import { useSteady } from '#storybook/src/hooks/use-steady.ts';

type SteadyAnswersProps = ComponentProps<'fieldset'> & {
  /** What is asked: another question has to be read first. */
  readonly asked: string;
};

/** The answers to a question, for a moment out of reach of a press that was meant for the one before it. */
export function SteadyAnswers({ asked, ...props }: SteadyAnswersProps) {
  const { steady, guard } = useSteady(asked);
  return (
    <fieldset
      {...props}
      {...guard}
      aria-disabled={!steady || undefined}
      data-settling={steady ? undefined : ''}
    />
  );
}
