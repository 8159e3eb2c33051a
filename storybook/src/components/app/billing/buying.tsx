/*
 * Shows a button to buy credits and a switch for auto top-up, with a hint that sums up its
 * settings. It keeps no state: the switch follows topUp, and both controls only call back.
 */
import type { AutoTopUp } from '#backend/records/billing.ts';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { usd } from '#storybook/src/lib/usage/money.ts';

type BuyingProps = {
  readonly topUp: AutoTopUp | undefined;
  /**
   * Disables the button only; the switch doesn't look at it.
   */
  readonly busy: boolean;
  readonly onBuy: () => void;
  /** Without settings, whoever turned it on is asked for them. */
  readonly onTopUp: (topUp?: AutoTopUp) => void;
};

/**
 * Turning the switch on passes no settings, even if there are some. Turning it off passes the
 * present ones with enabled set to false, so the amounts are kept.
 */
export const Buying = ({ topUp, busy, onBuy, onTopUp }: BuyingProps) => (
  <SettingsSection title="More credits">
    <SettingRow
      label="Need more before the reset?"
      hint="Buy credits from $20. They last 12 months."
    >
      <Button size="sm" variant="outline" disabled={busy} onClick={onBuy}>
        Add credits
      </Button>
    </SettingRow>
    <SettingSwitch
      id="auto-top-up"
      label="Auto top-up"
      hint={sayTopUp(topUp)}
      checked={!!topUp?.enabled}
      onCheckedChange={(on) => (on || !topUp ? onTopUp() : onTopUp({ ...topUp, enabled: false }))}
    />
  </SettingsSection>
);

function sayTopUp(topUp: AutoTopUp | undefined): string {
  if (!topUp?.enabled) {
    // An empty offReason falls back to the general sentence too, as do settings that are missing.
    return topUp?.offReason || 'Off. Turn it on to add credits when the balance runs low.';
  }
  const { amountMicros, thresholdMicros, monthlyLimitMicros, chargedThisMonthMicros } = topUp;
  // Brings its own leading space, so that nothing trails the hint when the sum is zero or missing.
  const charged = chargedThisMonthMicros ? ` ${usd(chargedThisMonthMicros)} added this month.` : '';
  return `Adds ${usd(amountMicros)} when the balance drops below ${usd(thresholdMicros)}, up to ${usd(monthlyLimitMicros)} a month.${charged}`;
}
