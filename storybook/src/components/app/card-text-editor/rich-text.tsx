/** The editor itself, which loads only with the first description that somebody opens. */
import Collaboration from '@tiptap/extension-collaboration';
import { type Editor, EditorContent, useEditor } from '@tiptap/react';
import {
  use,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { Doc } from 'yjs';
import { seedDocument } from '#common/card-text/card-document.ts';
import { basics } from '#common/card-text/extensions.ts';
import { FIELD } from '#common/card-text/saved-texts.ts';
import { REFERENCE_KINDS, referenceHref } from '#common/texts/references.ts';
import { CardReference } from '#storybook/src/components/app/card-text-editor/card-reference.tsx';
import { followLink } from '#storybook/src/components/app/card-text-editor/follow-link.ts';
import { ReferenceClipboard } from '#storybook/src/components/app/card-text-editor/reference-clipboard.ts';
import { richTextAdapter } from '#storybook/src/components/app/card-text-editor/rich-text-adapter.ts';
import { StoredText } from '#storybook/src/components/app/card-text-editor/stored-text.tsx';
import { TextLimit } from '#storybook/src/components/app/card-text-editor/text-limit.ts';
import { useCardSaving } from '#storybook/src/components/app/card-text-editor/use-card-saving.ts';
import type { ComposerTrigger } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { Suggestions } from '#storybook/src/components/app/composer-editor/suggestions.tsx';
import { References } from '#storybook/src/components/app/reference-chip/references-context.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { typography } from '#storybook/src/components/ui/typography.ts';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';
import { EditorContext } from '#weftkit/bindings/editor-context.ts';

/**
 * `CardTextEditor` puts the document's guid into the `key`, so another document brings a new
 * instance rather than new props.
 */
type RichTextProps = {
  /** Without a shared document, the text is edited by itself. */
  doc?: Doc | undefined;
  /** The stored text still has to be put into the document. */
  seed: boolean;
  detail: string;
  onSave: (detail: string) => void;
};

const PLACEHOLDER = 'Add a description…';

/**
 * Classes for the editable element itself; the nested selectors reach what ProseMirror renders,
 * which has no components to style. `plaintext` lets each paragraph, item and heading find its own
 * direction.
 */
const LOOKS = [
  'min-h-16 text-read outline-hidden [&_a]:cursor-pointer',
  typography,
  '[&_:is(p,li,h1,h2,h3,h4,h5,h6)]:[unicode-bidi:plaintext]',
  '[&_[data-type=taskList]]:list-none [&_[data-type=taskList]]:ps-0 [&_li[data-checked]]:flex [&_li[data-checked]]:gap-2.5 [&_li[data-checked=true]>div]:text-muted-foreground [&_li[data-checked]>div]:mt-0! [&_li[data-checked]_input]:task-box',
  '[&_pre]:w-fit [&_pre]:max-w-full [&_pre]:whitespace-pre-wrap [&_pre]:rounded-lg [&_pre]:bg-muted [&_pre]:px-3 [&_pre]:py-2 [&_pre]:font-mono [&_pre]:text-note',
].join(' ');

/**
 * Sets up the document and the editor, then leaves the rest to `WrittenText`, which can count on
 * both being there.
 */
export function RichText({ doc: shared, seed, detail, onSave }: RichTextProps) {
  // Chosen once: a fresh `Doc` made on each render would part the editor from what was written in
  // it.
  const [doc] = useState(() => shared ?? new Doc());
  const navigate = use(MessageNavigation);
  // Kept in state so that the extensions, and the document that `Collaboration` is bound to, stay
  // the same over all renders.
  const [options] = useState(() => ({
    // Until then it may be thrown away again, and with it what's written there.
    immediatelyRender: false as const,
    extensions: [
      ...basics,
      CardReference,
      ReferenceClipboard,
      TextLimit,
      Collaboration.configure({ document: doc, field: FIELD }),
    ],
    editorProps: {
      // True tells ProseMirror that the click is dealt with; on false it goes on as a normal click
      // into the text.
      handleClick: (_view: unknown, _at: number, event: MouseEvent) => followLink(event, navigate),
      attributes: {
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': 'Description',
        'aria-placeholder': PLACEHOLDER,
        class: LOOKS,
      },
    },
  }));
  const editor = useEditor(options);
  // Writing into the document is a side effect, so it waits until after rendering. When `seed` is
  // false, the document is left as it came.
  useEffect(() => {
    if (seed) seedDocument(doc, detail);
  }, [doc, seed, detail]);

  // On the first render there is no editor, as `immediatelyRender` is off. The stored text stands
  // in, so the description doesn't flash empty.
  if (!editor) return <StoredText text={detail} />;
  // Whoever comes back to a hidden text gets another editor.
  return (
    <WrittenText
      key={editor.instanceId}
      editor={editor}
      doc={doc}
      detail={detail}
      onSave={onSave}
    />
  );
}

type WrittenProps = Pick<RichTextProps, 'detail' | 'onSave'> & { editor: Editor; doc: Doc };

/**
 * Lives exactly as long as one editor, thanks to the `key` it is given. Its hooks can therefore
 * take `editor` as fixed.
 */
function WrittenText({ editor, doc, detail, onSave }: WrittenProps) {
  const root = useRef<HTMLDivElement>(null);
  // `root` spans the notice and the suggestions as well as the text. The notice shows while
  // `isForeign` holds, and its button calls `show`.
  const { isForeign, show } = useCardSaving({ root, editor, doc, detail, onSave });
  // One adapter for the life of the editor, so that whatever subscribes through the context isn't
  // handed a new one on each render.
  const [adapter] = useState(() => richTextAdapter(editor));
  const triggers = useReferenceTriggers();
  const isEmpty = useIsEmpty(editor);

  return (
    <div ref={root}>
      {isForeign && (
        <p role="status" className="mb-2 flex items-center gap-2 text-muted-foreground text-note">
          This description changed somewhere else.
          <Button variant="link" size="xs" onClick={show}>
            Show it
          </Button>
        </p>
      )}
      <div className="relative">
        {isEmpty && (
          <span
            aria-hidden="true"
            className="pointer-events-none absolute text-muted-foreground text-read"
          >
            {PLACEHOLDER}
          </span>
        )}
        <EditorContent editor={editor} />
      </div>
      <EditorContext value={adapter}>
        <Suggestions triggers={triggers} />
      </EditorContext>
    </div>
  );
}

/** The shared text may arrive before anybody listens. */
function useIsEmpty(editor: Editor): boolean {
  // Must stay the same function between renders, or React would unsubscribe and subscribe again
  // each time.
  const subscribe = useCallback(
    (notify: () => void) => {
      editor.on('transaction', notify);
      // `off` returns the editor; `void` drops it, since a cleanup returns nothing.
      return () => void editor.off('transaction', notify);
    },
    [editor],
  );
  // React reads the value again right after subscribing, which catches a transaction that came in
  // between. As it is a boolean, typing renders again only when the text becomes empty or stops
  // being so.
  return useSyncExternalStore(subscribe, () => editor.isEmpty);
}

/** "@" and "#" list what the screen around finds. */
function useReferenceTriggers(): ComposerTrigger[] {
  // Where the surroundings offer no `search`, both triggers stay but find nothing.
  const { search } = useContext(References);
  return useMemo(
    () =>
      ['@', '#'].map((char) => ({
        char,
        search: (query) =>
          (search?.(query, char) ?? []).map((reference) => ({
            key: referenceHref(reference),
            label: reference.label,
            hint: REFERENCE_KINDS[reference.kind].noun,
            reference,
          })),
      })),
    [search],
  );
}
