/** The shared document of a description: how the stored text gets into it, and what it says by now. */
import type { Node } from '@tiptap/pm/model';
import { prosemirrorToYXmlFragment, yXmlFragmentToProseMirrorRootNode } from '@tiptap/y-tiptap';
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs';
import { readCardText } from '#common/card-text/card-text.ts';
import { cardSchema } from '#common/card-text/extensions.ts';
import { FIELD, savedIn } from '#common/card-text/saved-texts.ts';
import { hash } from '#common/hash.ts';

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

export const nodeIn = (doc: Doc): Node =>
  yXmlFragmentToProseMirrorRootNode(doc.getXmlFragment(FIELD), cardSchema);
