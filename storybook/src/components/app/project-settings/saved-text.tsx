/*
 * Draws a labelled text field that saves when it loses focus and shows how that went. Typing goes
 * to `useSavedText`, which holds the unsaved text and calls back to save it; that callback runs
 * through `useSave`, whose state feeds the status, the error line and the read-only lock. Keys
 * join the same path: Enter merely blurs the field, and Escape throws the edit away, after a
 * question where the text has several lines.
 */
import { Check } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useSave } from '#storybook/src/components/app/project-settings/use-saved.ts';
import { useSavedText } from '#storybook/src/components/app/use-saved-text.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

type SavedTextProps = {
  readonly id: string;
  readonly label: string;
  readonly help?: string | undefined;
  readonly placeholder?: string;
  /** As it is kept. */
  readonly value: string;
  readonly maxLength: number;
  /** Several lines, at least that many high. */
  readonly rows?: number;
  readonly required?: boolean;
  readonly disabled?: boolean;
  /** Code: in its type, and without a spell check. */
  readonly mono?: boolean;
  /** It may hold keys: nothing of it is written down on this computer before it is saved. */
  readonly confidential?: boolean;
  /** Somebody begins to change it. */
  readonly onBegin?: (() => void) | undefined;
  /** Also gets what stood there when the person began to change it. */
  readonly onSave?: ((text: string, over: string) => Promise<unknown>) | undefined;
};

/**
 * A text that is saved when the person leaves it. What somebody else saves meanwhile replaces only a
 * text that nobody is changing.
 */
export function SavedText({
  id,
  label,
  help,
  value,
  rows,
  required = false,
  disabled = false,
  mono = false,
  confidential = false,
  onBegin,
  onSave,
  ...field
}: SavedTextProps) {
  const [asking, setAsking] = useState(false);
  const { save, pending, saved, error, clear } = useSave();
  // Withholding `onSave` keeps the text from being sent at the wrong time. While the discard
  // question is open, moving the focus to its buttons must not save what is about to be thrown
  // away; while a save runs, no second one starts.
  const { isUnsaved, notice, ...text } = useSavedText({
    id,
    value,
    required,
    disabled,
    secret: confidential,
    onSave:
      onSave && !asking && !pending ? (next, over) => save(() => onSave(next, over)) : undefined,
  });
  const control = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const hintId = useId();
  // A message or something falsy. It shows only while there is unsaved text and no save is
  // running, and the error of a failed save goes before a notice from the text itself.
  const failed = isUnsaved && !pending && (error || notice);

  function discard() {
    text.discard();
    setAsking(false);
    clear();
  }

  function press(event: KeyboardEvent<HTMLElement>) {
    const { key, metaKey, ctrlKey, nativeEvent } = event;
    // Enter also confirms a word in an input method; that press must not save.
    if (nativeEvent.isComposing) return;
    // With `rows`, plain Enter stays a line break and saving takes Ctrl or Cmd; a single line
    // saves on Enter alone.
    if (key === 'Enter' && (!rows || metaKey || ctrlKey)) {
      event.preventDefault();
      control.current?.blur();
    }
    // With nothing unsaved, Escape passes on untouched, so the dialog can react to it.
    if (key !== 'Escape' || !isUnsaved) return;
    // What is typed here goes first, the dialog around it next.
    event.preventDefault();
    if (rows) setAsking(true);
    else discard();
  }

  const Control = rows ? Textarea : Input;
  return (
    <div className="flex min-w-0 flex-col gap-1.25">
      <div className="flex min-h-5 items-center justify-between gap-3">
        <Label htmlFor={id} className="wrap-anywhere min-w-0">
          {label}
        </Label>
        <span
          role="status"
          className="flex shrink-0 items-center gap-1.5 text-muted-foreground text-note"
        >
          {pending && 'Saving…'}
          {saved && (
            <>
              <Check className="size-3.5 text-success" /> Saved
            </>
          )}
        </span>
      </div>
      <Control
        {...field}
        ref={control}
        id={id}
        {...(rows && { style: { minHeight: `calc(${rows}lh + 0.75rem)` } })}
        {...text.field}
        disabled={disabled || !onSave}
        readOnly={pending}
        required={required}
        spellCheck={!mono}
        aria-invalid={failed ? true : undefined}
        aria-describedby={help ? hintId : undefined}
        onValueChange={(next, details) => {
          // `isUnsaved` comes from the last render, before this change, so the change that starts
          // an edit calls `onBegin` and the keys typed after it don't.
          if (!isUnsaved) onBegin?.();
          setAsking(false);
          clear();
          text.field.onValueChange(next, details);
        }}
        onKeyDown={press}
        className={[mono && 'font-mono text-note', rows && 'max-h-72 overflow-y-auto']
          .filter(Boolean)
          .join(' ')}
      />
      {help && (
        <p id={hintId} className="wrap-anywhere text-pretty text-muted-foreground text-note">
          {help}
        </p>
      )}
      {asking && (
        <div role="alert" className="flex flex-wrap items-center gap-2 text-note">
          <span className="min-w-40 flex-1">Discard your changes to {label.toLowerCase()}?</span>
          <Button
            size="sm"
            variant="outline"
            onClick={() => {
              // The button vanishes with the question, so the focus would be lost if it weren't
              // put back into the field.
              setAsking(false);
              control.current?.focus();
            }}
          >
            Keep editing
          </Button>
          <Button
            size="sm"
            variant="destructive"
            onClick={() => {
              discard();
              control.current?.focus();
            }}
          >
            Discard
          </Button>
        </div>
      )}
      <FormError>{failed ? `${failed} Your text is kept.` : undefined}</FormError>
    </div>
  );
}
