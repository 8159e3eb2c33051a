/** What the shared document of a description knows of the stored text. */
import type { Doc } from 'yjs';
import { hash } from '#common/hash.ts';

/** The name of the rich text in the document, agreed on by all who write it. */
export const FIELD = 'detail';

export const savedIn = (doc: Doc) => doc.getMap<number>('saved');

/** Tells everybody that the stored text is that of the document, up to now. */
export const noteSaved = (doc: Doc, text: string) =>
  doc.transact(() => savedIn(doc).set(FIELD, hash(text)), 'saved');

/**
 * Knows which stored texts came from this document. All others were written elsewhere, by a bot, say.
 */
export function createSavedTexts(doc: Doc, stored: string) {
  const known = new Set<number>();
  const saved = savedIn(doc);
  const learn = () => {
    const last = saved.get(FIELD);
    if (last !== undefined) known.add(last);
  };
  learn();
  // Nobody has noted anything yet, so there's nothing to hold against the text.
  if (!known.size) known.add(hash(stored));
  return {
    has: (text: string) => known.has(hash(text)),
    watch(notify: () => void) {
      const hear = () => {
        learn();
        notify();
      };
      saved.observe(hear);
      return () => saved.unobserve(hear);
    },
  };
}
