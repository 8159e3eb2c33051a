import { failureWords } from '#storybook/src/lib/failure-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** For what nobody waits for: its failure shows as a notice. */
export const tellFailure = (call: Promise<unknown>) =>
  call.catch((failure) => void toast.error(failureWords(failure, 'Something went wrong.')));
