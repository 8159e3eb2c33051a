import { useEffect, useState } from 'react';
import { useCardTextRoom } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';
import { StoredText } from '#storybook/src/components/app/card-text-editor/stored-text.tsx';

type RichText =
  typeof import('#storybook/src/components/app/card-text-editor/rich-text.tsx')['RichText'];

type CardTextEditorProps = {
  /** Tells this card's text from all others. */
  surface: string;
  /** The stored description, as markdown. */
  detail: string;
  onSave: (detail: string) => void;
};

/** The description of a card, written by several people at once where that is possible. */
export function CardTextEditor({ surface, detail, onSave }: CardTextEditorProps) {
  const { room, state } = useCardTextRoom(surface);
  const Editor = useRichText();
  if (!Editor || (room && !state)) return <StoredText text={detail} />;
  return (
    <Editor
      key={`${surface} ${state?.doc.guid}`}
      doc={state?.doc}
      seed={state?.seed ?? true}
      detail={detail}
      onSave={onSave}
    />
  );
}

let richText: RichText | undefined;

/**
 * The editor, which is large and comes with the first card, while its text arrives. Suspended, it would
 * show a third of a second after it is there.
 */
function useRichText() {
  const [editor, setEditor] = useState(() => richText);
  const [failure, setFailure] = useState<unknown>();
  useEffect(() => {
    if (editor) return;
    import('#storybook/src/components/app/card-text-editor/rich-text.tsx').then(({ RichText }) => {
      richText = RichText;
      setEditor(() => RichText);
    }, setFailure);
  }, [editor]);
  if (failure) throw failure;
  return editor;
}
