/*
 * Puts a switch in a settings row whose label names it by id. The state shown is the caller's
 * checked; a toggle is only reported.
 */
import { useId } from 'react';
import {
  SettingRow,
  type SettingTexts,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';

type SettingSwitchProps = SettingTexts & {
  readonly id?: string | undefined;
  readonly checked: boolean;
  /** What a bot that switches it has to ask first. */
  readonly confirm?: string | undefined;
  readonly onCheckedChange: (checked: boolean) => void;
};

export function SettingSwitch({
  id,
  checked,
  confirm,
  onCheckedChange,
  ...texts
}: SettingSwitchProps) {
  const own = useId();
  const hint = useId();
  // The label needs an id even if the caller gives none. A generated one is no place to lead to,
  // so the anchor is then null: undefined would make the row fall back on htmlFor.
  const control = id ?? own;
  return (
    <SettingRow {...texts} htmlFor={control} anchor={id ?? null} hintId={hint}>
      <Switch
        id={control}
        aria-describedby={texts.hint ? hint : undefined}
        data-agent-confirm={confirm}
        checked={checked}
        onCheckedChange={(next) => onCheckedChange(next)}
      />
    </SettingRow>
  );
}
