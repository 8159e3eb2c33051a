import { useEffect, useRef } from 'react';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';

type EditBoxProps = {
  text: string;
  maxLength: number;
  takesFocus?: boolean;
  onChange?: (text: string) => void;
  /** Gets the trimmed text, or null when nothing is to change. */
  onDone: (text: string | null) => void;
};

/** Takes the place of a message's text while its author changes it. */
export function EditBox({ text, maxLength, takesFocus = true, onChange, onDone }: EditBoxProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    if (!takesFocus) return;
    // The menu that opened it gives its focus back first.
    const timer = setTimeout(() => {
      const field = box.current;
      if (!field || isBehindDialog(field)) return;
      field.focus();
      field.setSelectionRange(field.value.length, field.value.length);
    });
    return () => clearTimeout(timer);
  }, [takesFocus]);

  return (
    <Textarea
      ref={box}
      defaultValue={text}
      maxLength={maxLength}
      rows={1}
      aria-label="Edit message"
      onChange={({ currentTarget }) => onChange?.(currentTarget.value)}
      data-agent-confirm="Changes what you wrote here"
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing) return;
        if (event.key === 'Escape') {
          event.stopPropagation();
          onDone(null);
        } else if (event.key === 'Enter' && !event.shiftKey) {
          event.preventDefault();
          onDone(event.currentTarget.value.trim());
        }
      }}
      className="min-h-9 text-read"
    />
  );
}

/** Messages are still read out there, so they could take the focus, and what is typed into the dialog. */
const isBehindDialog = (field: Element) =>
  activeLayers().some(({ freezes, el }) => freezes && !el.contains(field));
