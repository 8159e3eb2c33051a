import type { Editor } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { ySyncPluginKey } from '@tiptap/y-tiptap';
import { fromToken } from '#common/texts/references.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { EditorAdapter, EditorChange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** Whether a change came from others, through the shared document. */
export const isFromOthers = (transaction: Transaction) =>
  transaction.getMeta(ySyncPluginKey)?.isChangeOrigin === true;

const leafText = ({ type }: Node) => (type.name === 'hardBreak' ? '\n' : '\uFFFC');

/** Lets menus read and write the rich text. Offsets are those of its document. */
export function richTextAdapter(editor: Editor): EditorAdapter {
  /** Nothing while the editor isn't in the page. */
  const view = () => (editor.isDestroyed ? undefined : editor.view);
  // Needs the focus: without it there is no selection to report, though the editor's state still
  // holds one.
  const selection = () => {
    const { from, to } = editor.state.selection;
    return view()?.hasFocus() ? { start: from, end: to } : undefined;
  };
  return {
    get element() {
      return view()?.dom;
    },
    tokens: true,
    selection,
    textBefore(length) {
      if (!selection()) return undefined;
      const { $to } = editor.state.selection;
      // The start of a block counts as one character as well.
      const text = `\n${$to.parent.textBetween(0, $to.parentOffset, undefined, leafText)}`;
      // Offset and text are cut alike. In a first paragraph "hello" with the cursor at its end,
      // the text is "\nhello"; for a length of 3, `cut` is 3, which gives "llo" at offset 1 - 1 +
      // 3 = 3.
      const cut = Math.max(0, text.length - length);
      return { text: text.slice(cut), offset: $to.start() - 1 + cut };
    },
    rectAt(offset) {
      const place = view()?.coordsAtPos(offset);
      if (!place) return undefined;
      const { left: x, top: y, bottom } = place;
      return { x, y, width: 0, height: bottom - y };
    },
    replace({ start, end }, content) {
      const { schema, doc, tr } = editor.state;
      const reference = typeof content === 'string' ? undefined : fromToken(content);
      // Looks one position ahead to see whether a reference needs a space after it: none before "
      // and", one before "." or at the end of a paragraph. A token that yields no reference goes
      // in as its label.
      const next = doc.textBetween(end, Math.min(end + 1, doc.content.size), '\n', leafText);
      const text = typeof content === 'string' ? content : content.label;
      const nodes = reference
        ? [schema.node('reference', reference), ...(/^\s/.test(next) ? [] : [schema.text(' ')])]
        : schema.text(text);
      view()?.dispatch(tr.replaceWith(start, end, nodes).scrollIntoView());
    },
    subscribe(listener) {
      const hear = ({ transaction }: { transaction: Transaction }) => {
        const change = changeOf(transaction);
        if (change) listener(change);
        // A change moves the text under the cursor, so it counts as a selection too. Transactions
        // with neither tell nothing.
        if (transaction.selectionSet || change) listener({ type: 'selection' });
      };
      const tellSelection = () => listener({ type: 'selection' });
      // The editor takes a composed word over a moment later, and tells nothing new then.
      const tellWord = () =>
        setTimeout(() => {
          // Read only when the timer fires, since the word has settled by then. The empty
          // `inserted` prompts listeners to look again; without focus nothing is sent.
          const range = selection();
          if (range) listener({ type: 'input', range, inserted: '', user: true });
        });
      let unlisten = () => {};
      // Runs again on each mount, because the element may be a new one. The old listener goes
      // first, or a word would be told twice.
      const listen = () => {
        unlisten();
        const element = view()?.dom;
        unlisten = element ? on(element, 'compositionend', tellWord) : () => {};
      };
      listen();
      editor.on('mount', listen);
      editor.on('transaction', hear);
      editor.on('blur', tellSelection);
      return () => {
        unlisten();
        editor.off('mount', listen);
        editor.off('transaction', hear);
        editor.off('blur', tellSelection);
      };
    },
    composing: () => view()?.composing ?? false,
    submit() {},
  };
}

/** What a transaction replaced. */
function changeOf(transaction: Transaction): EditorChange | undefined {
  const { before, doc } = transaction;
  const start = transaction.docChanged ? before.content.findDiffStart(doc.content) : null;
  const ends = before.content.findDiffEnd(doc.content);
  if (start === null || !ends) return undefined;
  // What repeats itself may count as the same from both sides.
  const overlap = Math.max(0, start - Math.min(ends.a, ends.b));
  // Turning "aa" into "aaa" in a first paragraph gives a start of 3 but ends of 1 and 2. The
  // overlap of 2 moves both ends on, so the range is 3 to 3 with one character inserted. The
  // inserted text is only as long as the real one, not its content.
  return {
    type: 'input',
    range: { start, end: ends.a + overlap },
    inserted: '\uFFFC'.repeat(ends.b + overlap - start),
    user: !isFromOthers(transaction),
  };
}
