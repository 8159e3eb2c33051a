/**
 * Checkboxes whose values one owner holds, with a parent that stands for all of them.
 *
 * In a group a checkbox keeps no value of its own: it shows what the owner tells, and asks the owner
 * for changes.
 */
import type { Indeterminate } from '#weftkit/core/foundation/forms/toggle-control.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';

type Checked = boolean | Indeterminate;

export interface CheckboxGroup {
  checked(value: string): boolean;
  /** Whether all, some or none are checked. */
  parentChecked(): Checked;
  name(): string | undefined;
  disabled(): boolean;
  readOnly(): boolean;
  form(): string | undefined;
  formOwner(): HTMLFormElement | null | undefined;
  /** These ask for a change, and tell whether it was made. */
  setChild(value: string, checked: boolean, details: GivenDetails): boolean;
  setAll(checked: boolean, details: GivenDetails): boolean;
  allEnabledChecked(): boolean;
  childIds(): string;
  subscribe(listener: () => void): () => void;
  register(value: string, element: HTMLElement, isDisabled: () => boolean): () => void;
  readonly internal: {
    /** A child was disabled or enabled. */
    refreshChildren(): void;
  };
}

type Member = {
  readonly parent?: boolean | undefined;
  readonly value?: string | undefined;
  readonly name?: string | undefined;
  readonly disabled?: boolean | undefined;
  readonly readOnly?: boolean | undefined;
  readonly form?: string | undefined;
};

export const checkedIn = (group: CheckboxGroup, { parent, value = 'on' }: Member) =>
  parent ? group.parentChecked() : group.checked(value);

/** What a checkbox takes from its group. */
export const fromGroup = (group: CheckboxGroup, member: Member) => ({
  checked: checkedIn(group, member),
  name: member.parent ? undefined : (member.name ?? group.name()),
  disabled: member.disabled || group.disabled(),
  readOnly: member.readOnly || group.readOnly(),
  form: member.form ?? group.form(),
});

/** Asks the owner for a change. Checking the parent checks all, unless they are checked already. */
export function askGroup(
  group: CheckboxGroup,
  { parent, value = 'on' }: Member,
  checked: Checked,
  details: GivenDetails,
) {
  const reason = details.reason === 'press' ? 'item-press' : details.reason;
  const asked = { ...details, reason };
  if (parent) return group.setAll(checked === true && !group.allEnabledChecked(), asked);
  return group.setChild(value, checked === true, asked);
}
