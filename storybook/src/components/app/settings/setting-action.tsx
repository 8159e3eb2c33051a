/*
 * Puts a button in a settings row, either one that acts on a click or one that acts on a hold.
 * Both spread their texts into SettingRow and pass their id as the row's anchor rather than as
 * htmlFor, so the label is drawn as a plain span and the button's own text names it.
 */
import { useId } from 'react';
import {
  SettingRow,
  type SettingTexts,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { HoldButton } from '#storybook/src/components/ui/hold-button.tsx';

type SettingActionProps = SettingTexts & {
  readonly id: string;
  /** What the button says. */
  readonly action: string;
  readonly destructive?: boolean | undefined;
  /** What a bot that presses it has to ask first. */
  readonly confirm?: string | undefined;
  readonly onClick: () => unknown;
};

export function SettingAction({
  id,
  action,
  destructive = false,
  confirm,
  onClick,
  ...texts
}: SettingActionProps) {
  // The row puts this id on its hint and the button points to it, but only if there is a hint:
  // without one the row draws no element that carries the id.
  const hint = useId();
  return (
    <SettingRow {...texts} anchor={id} hintId={hint}>
      <Button
        size="sm"
        variant={destructive ? 'destructive' : 'outline'}
        aria-describedby={texts.hint ? hint : undefined}
        {...(confirm && { 'data-agent-confirm': confirm })}
        onClick={() => onClick()}
      >
        {action}
      </Button>
    </SettingRow>
  );
}

type SettingHoldProps = SettingTexts & {
  readonly id: string;
  readonly action: string;
  readonly onHold: () => void;
};

/** For what can't be taken back. */
export const SettingHold = ({ id, action, onHold, ...texts }: SettingHoldProps) => (
  <SettingRow {...texts} anchor={id}>
    <HoldButton size="sm" variant="destructive" onHold={onHold}>
      {action}
    </HoldButton>
  </SettingRow>
);
