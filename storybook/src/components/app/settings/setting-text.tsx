import { useEffect, useId, useRef, useState } from 'react';
import {
  SettingRow,
  type SettingTexts,
  STACKS,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { useDraft } from '#storybook/src/components/app/settings/use-draft.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

type SettingTextProps = SettingTexts & {
  readonly id: string;
  readonly placeholder?: string | undefined;
  readonly max: number;
  readonly value: string;
  /** What others get of it, which no bot may do unasked. */
  readonly confirm?: string;
  readonly onSave: (text: string) => void;
};

/**
 * A text that is saved when the person leaves its field, in whatever way. What couldn't be saved
 * stays in it.
 */
export function useSavedText(value: string, onSave: (text: string) => void) {
  const [typing, setTyping] = useState(false);
  // What somebody else saves meanwhile takes no word from who is typing.
  const [draft, setDraft] = useDraft(value, typing);
  const save = (text = draft) => {
    setTyping(false);
    if (text.trim() !== value) onSave(text);
  };
  const newest = useRef<() => void>(undefined);
  useEffect(() => {
    newest.current = typing ? save : undefined;
  });
  // Whoever closes the settings leaves the field, too, but it can't tell any more.
  useEffect(() => () => newest.current?.(), []);
  return {
    value: draft,
    onValueChange(text: string, { source }: ChangeDetails) {
      setTyping(true);
      setDraft(text);
      // A bot never leaves a field.
      if (source === 'agent') save(text);
    },
    onBlur: () => save(),
  };
}

export function SettingText({
  id,
  placeholder,
  max,
  value,
  confirm,
  onSave,
  ...texts
}: SettingTextProps) {
  const field = useSavedText(value, (text) => onSave(text.trim()));
  const hint = useId();
  return (
    <SettingRow {...texts} htmlFor={id} hintId={hint} className={STACKS}>
      <Input
        {...field}
        id={id}
        data-agent-confirm={confirm}
        aria-describedby={texts.hint ? hint : undefined}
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
