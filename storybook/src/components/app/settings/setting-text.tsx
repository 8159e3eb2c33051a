import { useEffect, useId, useRef, useState } from 'react';
import {
  SettingRow,
  type SettingTexts,
  STACKS,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

type SettingTextProps = SettingTexts & {
  readonly id: string;
  readonly placeholder?: string | undefined;
  readonly max: number;
  readonly value: string;
  /** What others get of it, which no bot may do unasked. */
  readonly confirm?: string;
  /** An emptied text isn't saved, and comes back. */
  readonly required?: boolean;
  /** Tells whether it went through: until then, the text is kept on this computer. */
  readonly onSave: (text: string) => Promise<boolean>;
};

type SavedTextOptions = Pick<SettingTextProps, 'id' | 'value' | 'required' | 'onSave'>;

/**
 * A text that is saved when the person leaves its field, in whatever way. What couldn't be saved
 * stays in it.
 */
export function useSavedText({ id, value, required = false, onSave }: SavedTextOptions) {
  const [text, write, { stored, notice, settle, leave, discard }] = useUnsavedText(id, value);
  const [typing, setTyping] = useState(false);
  async function save(written = text) {
    setTyping(false);
    const next = written.trim();
    if (next === stored.trim() || (required && !next)) discard();
    else if (await onSave(next)) settle(written);
    else leave();
  }
  const newest = useRef<() => void>(undefined);
  useEffect(() => {
    // What would replace the words of others waits for another look.
    newest.current = typing && !notice ? save : undefined;
  });
  // Whoever closes the settings leaves the field, too, but it can't tell any more.
  useEffect(() => () => newest.current?.(), []);
  return {
    notice,
    field: {
      value: text,
      onValueChange(next: string, { source }: ChangeDetails) {
        setTyping(true);
        write(next);
        // A bot never leaves a field.
        if (source === 'agent') void save(next);
      },
      onBlur: () => void save(),
    },
  };
}

export function SettingText({
  id,
  placeholder,
  max,
  value,
  confirm,
  required,
  onSave,
  ...texts
}: SettingTextProps) {
  const { field, notice } = useSavedText({ id, value, required, onSave });
  const hint = useId();
  return (
    <SettingRow
      {...texts}
      hint={notice ? <span className="text-destructive">{notice}</span> : texts.hint}
      htmlFor={id}
      hintId={hint}
      className={STACKS}
    >
      <Input
        {...field}
        id={id}
        data-agent-confirm={confirm}
        aria-describedby={(notice ?? texts.hint) ? hint : undefined}
        aria-invalid={notice ? true : undefined}
        placeholder={placeholder}
        maxLength={max}
        onKeyDown={({ key, nativeEvent, currentTarget }) => {
          if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur();
        }}
        className="w-60 max-w-full @max-[40rem]/settings:w-full"
      />
    </SettingRow>
  );
}
