/*
 * Offers a set of string values in a settings row and reports the one that is picked. It keeps no
 * state: the caller's value is handed to the control as the selected one.
 */
import {
  SettingRow,
  type SettingTexts,
  STACKS,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';

type SettingSegmentedProps<Value extends string> = SettingTexts & {
  readonly id: string;
  readonly value: Value;
  /**
   * Each value is also the React key of its item, so no two options may share one.
   */
  readonly options: readonly { readonly value: Value; readonly label: string }[];
  readonly onValueChange: (value: Value) => void;
};

/**
 * An empty pick and the current value are dropped: with 'a' set, 'b' is reported, but neither 'a'
 * nor nothing is.
 */
export const SettingSegmented = <Value extends string>({
  id,
  value,
  options,
  onValueChange,
  ...texts
}: SettingSegmentedProps<Value>) => (
  <SettingRow {...texts} anchor={id} className={STACKS}>
    <SegmentedControl<Value>
      aria-label={texts.label}
      value={value}
      onValueChange={(next) => next && next !== value && onValueChange(next as Value)}
    >
      {options.map((option) => (
        <SegmentedControlItem key={option.value} value={option.value}>
          {option.label}
        </SegmentedControlItem>
      ))}
    </SegmentedControl>
  </SettingRow>
);
