import { use, useEffect, useId, useRef, useState } from 'react';
import {
  SettingRow,
  type SettingTexts,
  STACKS,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { useDraft } from '#storybook/src/components/app/settings/use-draft.ts';
import { UnsavedTextsContext, whyLeft } from '#storybook/src/components/app/unsaved-texts.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

type SettingTextProps = SettingTexts & {
  readonly id: string;
  readonly placeholder?: string | undefined;
  readonly max: number;
  readonly value: string;
  /** What others get of it, which no bot may do unasked. */
  readonly confirm?: string;
  /** The text is kept on this computer until that is done. */
  readonly onSave: (text: string) => unknown;
};

type SavedTextOptions = Pick<SettingTextProps, 'id' | 'value' | 'onSave'>;

/**
 * A text that is saved when the person leaves its field, in whatever way. What couldn't be saved
 * stays in it.
 */
export function useSavedText({ id, value, onSave }: SavedTextOptions) {
  const unsaved = use(UnsavedTextsContext);
  /** Typed before the program ended. */
  const [left, setLeft] = useState(() => unsaved.read(id));
  const [typing, setTyping] = useState(false);
  // What somebody else saves meanwhile takes no word from who is typing.
  const [draft, setDraft] = useDraft(value, typing || !!left, left?.text);
  const save = async (text = draft) => {
    setTyping(false);
    setLeft(undefined);
    if (text.trim() !== value) await onSave(text);
    // Whoever writes on meanwhile hasn't saved that.
    if (unsaved.read(id)?.text === text) unsaved.keep(id, undefined);
  };
  const newest = useRef<() => void>(undefined);
  useEffect(() => {
    newest.current = typing ? save : undefined;
  });
  // Whoever closes the settings leaves the field, too, but it can't tell any more.
  useEffect(() => () => newest.current?.(), []);
  return {
    /** What to say of a text that is there again; nothing of any other. */
    notice: left && left.text.trim() !== value ? whyLeft(left, value) : undefined,
    field: {
      value: draft,
      onValueChange(text: string, { source }: ChangeDetails) {
        setTyping(true);
        setLeft(undefined);
        setDraft(text);
        unsaved.keep(id, { text, over: value });
        // A bot never leaves a field.
        if (source === 'agent') void save(text);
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
  onSave,
  ...texts
}: SettingTextProps) {
  const { field, notice } = useSavedText({ id, value, onSave: (text) => onSave(text.trim()) });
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
