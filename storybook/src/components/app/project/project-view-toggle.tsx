/*
 * Narrows a toggle group down to a choice of exactly one typed value. The parent holds that value,
 * and a press only reports the wish through onChange, so the view changes once the parent passes
 * the new value back.
 */
import type { ReactNode } from 'react';
import { ToggleGroup, ToggleGroupItem } from '#storybook/src/components/ui/toggle-group.tsx';

type ProjectViewToggleProps<Value extends string> = {
  /** The group's name. */
  readonly label: string;
  readonly value: Value;
  /** One with an icon shows that alone. */
  readonly options: readonly {
    readonly value: Value;
    readonly label: string;
    /**
     * With an icon, the label moves into the accessible name and the title.
     */
    readonly icon?: ReactNode;
  }[];
  readonly onChange: (value: Value) => void;
};

/** Which of several views shows. */
export const ProjectViewToggle = <Value extends string>({
  label,
  value,
  options,
  onChange,
}: ProjectViewToggleProps<Value>) => (
  <ToggleGroup
    aria-label={label}
    value={[value]}
    deselectable={false}
    spacing={0.5}
    onValueChange={(pressed) => {
      // Finds the option behind the pressed value, which also gives it back its type.
      const next = options.find((option) => pressed.includes(option.value));
      // A press that changes nothing is not reported.
      if (next && next.value !== value) onChange(next.value);
    }}
    className="flex-nowrap rounded-md bg-well p-0.5"
  >
    {options.map(({ value: each, label: name, icon }) => (
      <ToggleGroupItem
        key={each}
        value={each}
        aria-label={icon ? name : undefined}
        title={icon ? name : undefined}
        className="h-6 min-w-6.5 rounded-sm px-1.25 text-caption data-pressed:bg-well-slip data-pressed:text-foreground data-pressed:shadow-slip not-has-[svg]:px-2.25 [&_svg]:size-3.75"
      >
        {icon ?? name}
      </ToggleGroupItem>
    ))}
  </ToggleGroup>
);
