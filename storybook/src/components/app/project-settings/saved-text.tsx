import { Check } from 'lucide-react';
import { type KeyboardEvent, use, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useKeptValue, useSave } from '#storybook/src/components/app/project-settings/use-saved.ts';
import { UnsavedTextsContext, whyLeft } from '#storybook/src/components/app/unsaved-texts.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';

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
  readonly onSave?: ((text: string) => Promise<unknown>) | undefined;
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
  const [base, keep] = useKeptValue(value);
  const unsaved = use(UnsavedTextsContext);
  /** Nothing while it says what is kept. */
  const [draft, setDraft] = useState(() => (disabled ? undefined : unsaved.read(id)));
  /** Typed before the dialog closed, or the program ended. */
  const [isLeft, setLeft] = useState(draft !== undefined);
  const [asking, setAsking] = useState(false);
  const { save, pending, saved, error, clear } = useSave();
  const control = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const hintId = useId();
  const text = draft?.text ?? base;
  // Where only the answer got lost, what is kept tells that it went through.
  const isUnsaved = text.trim() !== base.trim();
  const failed = isUnsaved && (error || (isLeft && draft && whyLeft(draft, base)));

  useEffect(() => {
    if (!confidential && !disabled) unsaved.keep(id, isUnsaved ? draft : undefined);
  }, [confidential, disabled, unsaved, id, isUnsaved, draft]);

  async function leave(written = draft?.text) {
    if (asking || pending || !onSave || written === undefined) return;
    const next = written.trim();
    if (next === base.trim() || (required && !next)) {
      discard();
      return;
    }
    setLeft(false);
    if (!(await save(() => onSave(next)))) return;
    keep(next);
    setDraft(undefined);
  }

  // Whoever closes the window leaves the field that they write in, too.
  const leaveWithPage = useEffectEvent(() => void (isLeft || leave()));
  useEffect(() => on(window, 'beforeunload', () => leaveWithPage()), []);

  function change(next: string, { source }: ChangeDetails) {
    if (draft === undefined) onBegin?.();
    setDraft({ text: next, over: draft?.over ?? base });
    setLeft(false);
    setAsking(false);
    clear();
    // A bot never leaves a field.
    if (source === 'agent') void leave(next);
  }

  function discard() {
    setDraft(undefined);
    setLeft(false);
    setAsking(false);
    clear();
  }

  function press(event: KeyboardEvent<HTMLElement>) {
    const { key, metaKey, ctrlKey, nativeEvent } = event;
    if (nativeEvent.isComposing) return;
    if (key === 'Enter' && (!rows || metaKey || ctrlKey)) {
      event.preventDefault();
      control.current?.blur();
    }
    if (key !== 'Escape' || text === base) return;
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
        value={text}
        disabled={disabled || !onSave}
        readOnly={pending}
        required={required}
        spellCheck={!mono}
        aria-invalid={failed ? true : undefined}
        aria-describedby={help ? hintId : undefined}
        onValueChange={change}
        onBlur={() => void leave()}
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
