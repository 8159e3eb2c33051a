import { OFFLINE, wordOf } from '#src/lib/backend/failures.ts';
import { useRun } from '#storybook/src/hooks/use-run.ts';

export const NOT_AN_EMAIL = "That doesn't look like an email.";
export const NAME_TAKEN = 'That username is taken. Pick another.';
export const BAD_CODE =
  "That code doesn't work. It may have been used or run out; ask for a new one.";

/** What to say for the words that a step may fail with; for any other, the connection is to blame. */
export type Sentences = Readonly<Record<string, string>>;

/**
 * Runs the steps of an account's form, one at a time.
 *
 * `run` tells whether the step went through. What failed stands in `error` until the next one.
 */
export function useStep() {
  const { run, ...state } = useRun(OFFLINE);
  return {
    ...state,
    run: (step: () => Promise<unknown>, sentences: Sentences): Promise<boolean> =>
      run(async () => {
        try {
          await step();
        } catch (cause) {
          throw new Error(sentences[wordOf(cause)] ?? OFFLINE, { cause });
        }
      }),
  };
}
