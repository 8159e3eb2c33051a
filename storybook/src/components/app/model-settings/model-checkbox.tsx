/*
 * A checkbox for a set of model ids that keeps no state of its own: it reads its state from the
 * hidden ids and reports a press, with all its ids, through onTurn.
 */
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';

/** A gateway, as a column shows it. */
export type Connection = { readonly id: string; readonly label: string; readonly provider: string };

export type Turning = {
  /**
   * The ids that are turned off, as a set and not a function.
   */
  readonly isHidden: ReadonlySet<string>;
  readonly onTurn: (ids: readonly string[], on: boolean) => void;
  readonly disabled: boolean;
};

type ModelCheckboxProps = Turning & { readonly label: string; readonly ids: readonly string[] };

/** Turns several models on or off together. */
export function ModelCheckbox({ label, ids, isHidden, onTurn, disabled }: ModelCheckboxProps) {
  // Of three ids, none hidden is checked, three hidden is unchecked, and one or two is
  // indeterminate. An empty list would count as checked, so callers leave the box out then.
  const off = ids.filter((id) => isHidden.has(id)).length;
  return (
    <Checkbox<boolean | 'indeterminate'>
      aria-label={label}
      checked={off === 0 ? true : off === ids.length ? false : 'indeterminate'}
      onCheckedChange={(next) => onTurn(ids, next !== false)}
      disabled={disabled}
    />
  );
}
