import { copyText } from '#storybook/src/lib/copy-text.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * What somebody was writing has lost its place: others deleted it, or took the right away. The notice
 * stays until they have taken their words along, or let them go.
 */
export function offerWords(told: string, words: string) {
  toast(told, {
    duration: Number.POSITIVE_INFINITY,
    action: { label: 'Copy what you wrote', onClick: () => takeAlong(words) },
  });
}

async function takeAlong(words: string) {
  try {
    await copyText(words);
    toast('Copied');
  } catch {
    offerWords("Couldn't copy. Try again.", words);
  }
}
