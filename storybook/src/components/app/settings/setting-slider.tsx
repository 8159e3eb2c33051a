/*
 * Shows a slider with its formatted value. Moving it changes only a local draft, which the number
 * and the slider both follow; the caller hears of it through onCommit, and a changed value prop
 * replaces the draft.
 */
import { useState } from 'react';
import { Slider } from '#storybook/src/components/ui/slider.tsx';

type SettingSliderProps = {
  readonly label: string;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly format: (value: number) => string;
  readonly onCommit: (value: number) => void;
};

export function SettingSlider({ label, value, format, onCommit, ...range }: SettingSliderProps) {
  const [draft, setDraft] = useOwnValue(value);
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <div className="flex justify-between gap-4">
        <span aria-hidden="true" className="font-medium">
          {label}
        </span>
        <span className="text-muted-foreground tabular-nums">{format(draft)}</span>
      </div>
      <Slider
        {...range}
        aria-label={label}
        format={format}
        value={[draft]}
        onValueChange={([next = value]) => setDraft(next)}
        onValueCommit={([next = value]) => onCommit(next)}
      />
    </div>
  );
}

/** Belongs to the person until the value itself changes. */
function useOwnValue<Value>(value: Value) {
  const [own, setOwn] = useState(value);
  const [known, setKnown] = useState(value);
  // Setting state during render makes React render again before anything is drawn, so the outdated
  // value never shows. With value 5 and own 7, another render with 5 keeps 7, while a 6 sets both
  // to 6. Without updating known this would repeat endlessly.
  if (known !== value) {
    setKnown(value);
    setOwn(value);
  }
  return [own, setOwn] as const;
}
