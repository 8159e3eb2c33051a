/*
 * A row of toggles for choosing tags, with the choice held by the caller.
 */
import { ToggleGroup, ToggleGroupItem } from '#storybook/src/components/ui/toggle-group.tsx';

type TagPickerProps = {
  tags: readonly string[];
  value: readonly string[];
  onChange: (tags: string[]) => void;
  /** How many can be on. */
  max?: number;
  label: string;
};

/**
 * At max, tags that are off are disabled, but those that are on can still be switched off. The
 * change handler turns null into an empty list and a single value into a list of one.
 */
export const TagPicker = ({ tags, value, onChange, max = Infinity, label }: TagPickerProps) => (
  <ToggleGroup
    multiple
    value={[...value]}
    onValueChange={(next) => onChange([next ?? []].flat() as string[])}
    aria-label={label}
    variant="outline"
    size="sm"
    spacing={1.5}
  >
    {tags.map((tag) => (
      <ToggleGroupItem key={tag} value={tag} disabled={value.length >= max && !value.includes(tag)}>
        <span dir="auto">{tag}</span>
      </ToggleGroupItem>
    ))}
  </ToggleGroup>
);
