/** The shared document of a description: how the stored text gets into it, and what is known of that text. */
import { prosemirrorToYXmlFragment } from '@tiptap/y-tiptap';
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs';
import { readCardText } from '#storybook/src/lib/card-text/card-text.ts';
import { hash } from '#storybook/src/lib/hash.ts';

/** The name of the rich text in the document, agreed on by all who write it. */
export const FIELD = 'detail';

const savedIn = (doc: Doc) => doc.getMap<number>('saved');

/** The stored text may change later; it's put in once. */
const seeded = new WeakSet<Doc>();

/**
 * Puts the stored text in. Two pages may do so, when the first one is lost on the way: made by the same
 * hand, so to speak, what they put in is one and the same.
 */
export function seedDocument(doc: Doc, text: string) {
  if (seeded.has(doc)) return;
  // Also where there is none yet: what is stored later was written here.
  seeded.add(doc);
  if (!text.trim()) return;
  const seed = new Doc();
  seed.clientID = hash(text);
  prosemirrorToYXmlFragment(readCardText(text), seed.getXmlFragment(FIELD));
  savedIn(seed).set(FIELD, hash(text));
  applyUpdate(doc, encodeStateAsUpdate(seed), 'seed');
  seed.destroy();
}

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
