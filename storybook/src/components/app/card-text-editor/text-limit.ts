import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { writeCardText } from '#common/card-text/card-text.ts';
import { isFromOthers } from '#storybook/src/components/app/card-text-editor/rich-text-adapter.ts';

/** What a card keeps of its description. */
export const MAX_LENGTH = 8_000;

/** Refuses what would make the text too long. What others wrote is there already. */
export const TextLimit = Extension.create({
  name: 'textLimit',
  addProseMirrorPlugins: () => [
    new Plugin({
      filterTransaction(transaction, { doc }) {
        if (!transaction.docChanged || isFromOthers(transaction)) return true;
        const { length } = writeCardText(transaction.doc);
        return length <= MAX_LENGTH || length <= writeCardText(doc).length;
      },
    }),
  ],
});
