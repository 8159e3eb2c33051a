/**
 * A description that somebody edits as markdown, while others may write in the shared text.
 *
 * What they change is carried over like any other edit: the words of the others stay.
 */
import { updateYFragment } from '@tiptap/y-tiptap';
import { applyUpdate, Doc, encodeStateAsUpdate, encodeStateVector } from 'yjs';
import { nodeIn, seedDocument } from '#common/card-text/card-document.ts';
import { readCardText, showsCardText, writeCardText } from '#common/card-text/card-text.ts';
import { createSavedTexts, FIELD, noteSaved } from '#common/card-text/saved-texts.ts';

function copyOf(doc: Doc): Doc {
  const copy = new Doc();
  applyUpdate(copy, encodeStateAsUpdate(doc));
  return copy;
}

export type CardSource = ReturnType<typeof openCardSource>;

/** @param seed the stored text still has to be put into the document */
export function openCardSource(doc: Doc, { seed, detail }: { seed: boolean; detail: string }) {
  if (seed) seedDocument(doc, detail);
  const base = copyOf(doc);
  const node = nodeIn(base);
  // A bot, say, has changed the stored text alone.
  const isForeign = !createSavedTexts(doc, detail).has(detail) && !showsCardText(node, detail);

  return {
    text: isForeign ? detail : writeCardText(node, detail),

    /** The changed text together with what others wrote meanwhile; `keep` shows it to everybody. */
    merge(next: string) {
      const own = copyOf(base);
      const meta = { mapping: new Map(), isOMark: new Map() };
      updateYFragment(own, own.getXmlFragment(FIELD), readCardText(next), meta);
      const change = encodeStateAsUpdate(own, encodeStateVector(base));
      const merged = copyOf(doc);
      applyUpdate(merged, change);
      const text = writeCardText(nodeIn(merged), next);
      return {
        text,
        keep() {
          applyUpdate(doc, change, 'source');
          noteSaved(doc, text);
        },
      };
    },
  };
}
