import { use, useId, useState } from 'react';
import type { MemoryFile } from '#backend/records/project.ts';
import {
  type MemoryWords,
  memoryDraft,
} from '#storybook/src/components/app/project/context/memory-draft.ts';
import { UnsavedTextsContext } from '#storybook/src/components/app/unsaved-texts.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

type MemoryFormProps = {
  /** Missing for a new one. */
  readonly file: MemoryFile | undefined;
  readonly busy: boolean;
  readonly onSave: (words: MemoryWords) => void;
  readonly onCancel: () => void;
};

export function MemoryForm({ file, busy, onSave, onCancel }: MemoryFormProps) {
  const draft = memoryDraft(use(UnsavedTextsContext), file);
  const [words, setWords] = useState(draft.read);
  const [nameId, aboutId, textId] = [useId(), useId(), useId()];
  const trimmed: MemoryWords = {
    name: words.name.trim(),
    description: words.description.trim(),
    text: words.text.trim(),
  };
  const isWhole = Object.values(trimmed).every(Boolean);
  const save = () => {
    if (isWhole && !busy) onSave(trimmed);
  };
  function write(fields: Partial<MemoryWords>) {
    setWords({ ...words, ...fields });
    draft.keep(fields);
  }
  return (
    <form
      aria-label={file ? `Edit ${file.name}` : 'New memory file'}
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
      onKeyDown={(press) => {
        if (press.key !== 'Escape' || press.nativeEvent.isComposing || busy) return;
        press.preventDefault();
        press.stopPropagation();
        onCancel();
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
          value={words.name}
          onValueChange={(name) => write({ name })}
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
          value={words.description}
          onValueChange={(description) => write({ description })}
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
          value={words.text}
          onValueChange={(text) => write({ text })}
          onKeyDown={(press) => {
            if (press.key !== 'Enter' || !(press.metaKey || press.ctrlKey)) return;
            press.preventDefault();
            save();
          }}
          disabled={busy}
          className="min-h-32"
        />
      </Field>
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
        <Button variant="ghost" size="sm" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </form>
  );
}
