/*
 * Shows the editors for messages and card descriptions, and the button that picks a mark. Each
 * component keeps its value in state and gets changes back through a callback, so edits last until
 * the page is reloaded.
 */
import { Hash } from 'lucide-react';
import { useState } from 'react';
import { CardTextEditor } from '#storybook/src/components/app/card-text-editor/card-text-editor.tsx';
import { ComposerEditor } from '#storybook/src/components/app/composer-editor/composer-editor.tsx';
import type { ComposerTrigger } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { MarkButton } from '#storybook/src/components/app/mark-picker/mark-button.tsx';
import type { Mark } from '#storybook/src/lib/marks.ts';
import type { Examples } from '#storybook/widgets/example.ts';

const people: ComposerTrigger = {
  char: '@',
  // Case is ignored, so "MA" finds one name. An empty query finds all three.
  search: (query) =>
    ['Lena Brandt', 'Maud Okafor', 'يوسف حداد']
      .filter((name) => name.toLowerCase().includes(query.toLowerCase()))
      .map((name) => ({
        key: name,
        label: name,
        reference: { kind: 'person', id: name, label: name },
      })),
};

function Message() {
  // Ends in a bare "@", the trigger character, with no query after it yet.
  const [text, setText] = useState('[@Maud Okafor](person:maud) brings the chisels. Who else? @');
  return (
    <ComposerEditor
      text={text}
      onTextChange={setText}
      triggers={[people]}
      onSubmit={() => setText('')}
      placeholder="Message #tool-library"
      aria-label="Message"
    />
  );
}

/**
 * Mixes bold text, references, a list and a table, to give the editor each of them to draw.
 */
const CARD = `Sand it, then **oil** it twice, says [@Maud Okafor](person:maud).

- Grain along the wall
- [#timber](channel:timber) has the offcuts

| board | length |
|---|---|
| shelf | 1140 |`;

function Description() {
  const [detail, setDetail] = useState(CARD);
  return <CardTextEditor surface="example" detail={detail} onSave={setDetail} />;
}

/**
 * The second button has neither a mark nor a handler, and so shows the fallback.
 */
function Place() {
  const [mark, setMark] = useState<Mark | null>({ icon: 'hammer', color: 'orange' });
  return (
    <div className="flex gap-2">
      <MarkButton mark={mark} fallback={Hash} onChange={setMark} />
      <MarkButton mark={null} fallback={Hash} />
    </div>
  );
}

export const examples: Examples = {
  'Message being written': Message,
  'Description of a card': Description,
  'Mark of a place': Place,
};
