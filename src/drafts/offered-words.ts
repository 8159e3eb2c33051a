/** Words whose place is gone are offered until somebody takes them, also after the program's end. */
import { useEffect } from 'react';
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { draftsAt, getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { keepOffersBy, offerWords } from '#storybook/src/lib/offer-words.ts';

const OFFERED = 'offered:';
const offer = z.object({ told: z.string(), words: z.string() });

export function OfferedWords() {
  useEffect(() => {
    keepOffersBy((id, left) => saveDraft(OFFERED + id, left ? JSON.stringify(left) : ''));
    for (const place of draftsAt(OFFERED)) {
      const left = readJson(offer, getDraft(place));
      if (left) offerWords(left.told, left.words, place.slice(OFFERED.length));
    }
  }, []);
  return null;
}
