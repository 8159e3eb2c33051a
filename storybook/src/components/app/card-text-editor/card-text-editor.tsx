import { lazy, Suspense, useContext, useSyncExternalStore } from 'react';
import { CardTextEditing } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';
import { StoredText } from '#storybook/src/components/app/card-text-editor/stored-text.tsx';

const RichText = lazy(() => import('#storybook/src/components/app/card-text-editor/rich-text.tsx'));

type CardTextEditorProps = {
  /** Tells this card's text from all others. */
  surface: string;
  /** The stored description, as markdown. */
  detail: string;
  onSave: (detail: string) => void;
};

/** The description of a card, written by several people at once where that is possible. */
export function CardTextEditor({ surface, detail, onSave }: CardTextEditorProps) {
  const room = useContext(CardTextEditing)?.room(surface);
  const state = useSyncExternalStore(room?.subscribe ?? subscribeToNothing, () => room?.get());
  const stored = <StoredText text={detail} />;
  if (room && !state) return stored;
  return (
    <Suspense fallback={stored}>
      <RichText
        key={`${surface} ${state?.doc.guid}`}
        doc={state?.doc}
        seed={state?.seed ?? true}
        detail={detail}
        onSave={onSave}
      />
    </Suspense>
  );
}

const subscribeToNothing = () => () => {};
