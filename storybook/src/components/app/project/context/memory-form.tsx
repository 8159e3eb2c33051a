/*
 * Renders the form that writes a memory file, new or existing, and hands the trimmed words to
 * `onSave`. Each of the three fields is held by `useUnsavedText` under an id of its own, and the
 * drafts are discarded only on cancel or after a save that went through. A failed save therefore
 * leaves the fields as they are. The caller owns `busy` and `error`; the form only reads them.
 */
import { useId } from 'react';
import type { MemoryFile } from '#backend/records/project.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

export type MemoryWords = Pick<MemoryFile, 'name' | 'description' | 'text'>;

type MemoryFormProps = {
  /** Missing for a new one. */
  readonly file: MemoryFile | undefined;
  readonly busy: boolean;
  /** Why it wasn't saved. */
  readonly error: string;
  /** Tells whether it went through. */
  readonly onSave: (words: MemoryWords) => Promise<boolean>;
  readonly onCancel: () => void;
};

/**
 * The id is built from the saved name, not from the one being typed, so renaming in the form
 * doesn't move the draft to another id. For a file called 'steps' the description lies under
 * 'memory:steps:description'. A new file has no name to put there, so new files share one draft.
 */
const useMemoryText = (file: MemoryFile | undefined, field: keyof MemoryWords) =>
  useUnsavedText(`memory:${file?.name ?? ''}:${field}`, file?.[field]);

export function MemoryForm({ file, busy, error, onSave, onCancel }: MemoryFormProps) {
  const [name, setName, nameDraft] = useMemoryText(file, 'name');
  const [description, setDescription, descriptionDraft] = useMemoryText(file, 'description');
  const [text, setText, textDraft] = useMemoryText(file, 'text');
  const drafts = [nameDraft, descriptionDraft, textDraft];
  const [nameId, aboutId, textId] = [useId(), useId(), useId()];
  const trimmed: MemoryWords = {
    name: name.trim(),
    description: description.trim(),
    text: text.trim(),
  };
  // A field of nothing but spaces is trimmed to an empty string, which counts as false, so all
  // three need some text before the form can be saved.
  const isWhole = Object.values(trimmed).every(Boolean);
  function forget() {
    for (const { discard } of drafts) discard();
  }
  // Checks again what the disabled button blocks, since the shortcut in the text field calls this
  // directly.
  async function save() {
    if (isWhole && !busy && (await onSave(trimmed))) forget();
  }
  function cancel() {
    forget();
    onCancel();
  }
  return (
    <form
      aria-label={file ? `Edit ${file.name}` : 'New memory file'}
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
      onKeyDown={(press) => {
        // While an input method is composing, Escape belongs to it and mustn't throw away the
        // drafts.
        if (press.key !== 'Escape' || press.nativeEvent.isComposing || busy) return;
        press.preventDefault();
        // Keeps an enclosing handler from taking the same Escape as its own.
        press.stopPropagation();
        cancel();
      }}
      className="flex flex-col gap-3 px-3 pt-1 pb-3 in-[li]:px-0"
    >
      <Field>
        <FieldLabel htmlFor={nameId}>File name</FieldLabel>
        <Input
          id={nameId}
          autoFocus={!file}
          maxLength={60}
          placeholder="release-steps"
          spellCheck={false}
          value={name}
          onValueChange={setName}
          disabled={busy}
          className="font-mono"
        />
      </Field>
      <Field>
        <FieldLabel htmlFor={aboutId}>What it’s about</FieldLabel>
        <Input
          id={aboutId}
          maxLength={200}
          placeholder="One line on what this file holds"
          value={description}
          onValueChange={setDescription}
          disabled={busy}
        />
      </Field>
      <Field>
        <FieldLabel htmlFor={textId}>Text</FieldLabel>
        <Textarea
          id={textId}
          autoFocus={!!file}
          rows={6}
          maxLength={8_000}
          placeholder="The decision, requirement or pitfall, and why"
          value={text}
          onValueChange={setText}
          onKeyDown={(press) => {
            // Plain Enter stays a line break here; only with Cmd or Ctrl does it save.
            if (press.key !== 'Enter' || !(press.metaKey || press.ctrlKey)) return;
            press.preventDefault();
            void save();
          }}
          disabled={busy}
          className="min-h-32"
        />
      </Field>
      <FormError>{error || drafts.find(({ notice }) => notice)?.notice}</FormError>
      <div className="flex gap-2">
        <Button
          type="submit"
          size="sm"
          data-agent-confirm="Changes what the bots here remember"
          disabled={busy || !isWhole}
          focusableWhenDisabled={busy}
        >
          {busy ? 'Saving…' : 'Save'}
        </Button>
        <Button variant="ghost" size="sm" disabled={busy} onClick={cancel}>
          Cancel
        </Button>
      </div>
    </form>
  );
}
