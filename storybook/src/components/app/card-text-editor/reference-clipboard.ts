/*
 * Carries references through the clipboard as text and tokens. Copying writes each reference in
 * its text form; pasting turns recognised tokens back into nodes, and leaves everything else to
 * the editor's own handling.
 */
import { Extension } from '@tiptap/core';
import { type Node, Slice } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { readCardText } from '#common/card-text/card-text.ts';
import { formatReference, type Reference, referenceCodec } from '#common/texts/references.ts';
import { readTokens } from '#weftkit/core/components/token-input/token-clipboard.ts';
import { tokensOf, toText } from '#weftkit/core/components/token-input/token-input-model.ts';

const leafText = ({ type, attrs }: Node) =>
  type.name === 'reference' ? formatReference(attrs as Reference) : '\n';

/** References stay what they are on their way between a description and the composer. */
export const ReferenceClipboard = Extension.create({
  name: 'referenceClipboard',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        // Blocks are parted by an empty line, and leaves other than references become line breaks.
        clipboardTextSerializer: ({ content }) =>
          content.textBetween(0, content.size, '\n\n', leafText),

        handlePaste({ state, dispatch }, { clipboardData }) {
          const html = clipboardData?.getData('text/html');
          const value = readTokens(clipboardData, referenceCodec);
          // Any other markup says more than the text beside it.
          if (!tokensOf(value).length || (html && !html.includes('data-ui-tokens'))) return false;
          const pasted = readCardText(toText(value, referenceCodec));
          // A node belongs to the schema that made it, so it is rebuilt from JSON in the schema of
          // this editor.
          const { content } = state.schema.nodeFromJSON(pasted.toJSON());
          // Open at both ends, the slice can join the paragraph around the cursor instead of
          // splitting it into blocks.
          dispatch(state.tr.replaceSelection(Slice.maxOpen(content)).scrollIntoView());
          return true;
        },
      },
    }),
  ],
});
