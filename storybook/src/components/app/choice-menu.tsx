import {
  Select,
  SelectContent,
  SelectItems,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

type ChoiceMenuProps = {
  /** Needed where no field around it has a label. */
  readonly label?: string;
  readonly items: ListData;
  /** Empty while nothing is chosen. */
  readonly value: string;
  readonly placeholder?: string;
  readonly disabled?: boolean;
  readonly className?: string;
  readonly onValueChange: (value: string) => void;
};

/** One of several options that are given as data. */
export const ChoiceMenu = ({ label, placeholder, className, ...select }: ChoiceMenuProps) => (
  <Select {...select}>
    <SelectTrigger aria-label={label} className={className}>
      <SelectValue placeholder={placeholder} />
    </SelectTrigger>
    <SelectContent position="popper">
      <SelectItems items={select.items} />
    </SelectContent>
  </Select>
);
