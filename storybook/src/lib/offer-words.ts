import { copyText } from '#storybook/src/lib/copy-text.ts';
import { DISMISS, toast } from '#storybook/src/lib/toast.ts';

type Offer = { told: string; words: string };

/** Nothing once the person has taken the words along, or let them go. */
type KeepOffer = (id: string, offer: Offer | undefined) => void;

let keep: KeepOffer = () => {};

/** Whoever is given here each offer can make it again when the program has ended meanwhile. */
export function keepOffersBy(keeper: KeepOffer) {
  keep = keeper;
}

/**
 * What somebody was writing has lost its place: others deleted it, or took the right away. The notice
 * stays until they have taken their words along, or let them go.
 */
export function offerWords(told: string, words: string, id: string = crypto.randomUUID()) {
  keep(id, { told, words });
  toast(told, {
    id,
    duration: Number.POSITIVE_INFINITY,
    action: { label: 'Copy what you wrote', onClick: () => takeAlong(words) },
    // Not everybody wants their words back.
    cancel: DISMISS,
    onDismiss: () => keep(id, undefined),
  });
}

/** For what was written about something that others have taken away, if anything was. */
export function offerHomelessWords(words: string) {
  if (words) offerWords('What you were writing about is gone', words);
}

/** Tells of a failure, and offers what would be lost by it, if anything was written. */
export function tellLoss(told: string, words: string) {
  if (words) offerWords(told, words);
  else toast.error(told);
}

async function takeAlong(words: string) {
  try {
    await copyText(words);
    toast('Copied');
  } catch {
    offerWords("Couldn't copy. Try again.", words);
  }
}
