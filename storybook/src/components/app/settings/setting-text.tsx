import { useId } from 'react';
import {
  SettingRow,
  type SettingTexts,
  STACKS,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { useSavedText } from '#storybook/src/components/app/use-saved-text.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';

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
  const { field, notice } = useSavedText({
    id,
    value,
    required,
    onSave: (text) => onSave(text),
  });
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
