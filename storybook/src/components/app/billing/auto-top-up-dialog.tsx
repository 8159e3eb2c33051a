/*
 * Asks for the threshold, the amount and the monthly limit of auto top-up, and hands them to
 * onSave as enabled settings. The fields work in dollars and the settings in micros: dollarsOf
 * converts on the way in, and multiplying by MICROS on the way out. The form is ready only when
 * the limit covers one top-up.
 */
import { useState } from 'react';
import type { AutoTopUp } from '#backend/records/billing.ts';
import { DollarsField } from '#storybook/src/components/app/billing/dollars-field.tsx';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import { FieldGroup } from '#storybook/src/components/ui/field.tsx';
import { MICROS, purchaseOf } from '#storybook/src/lib/usage/money.ts';

type AutoTopUpDialogProps = {
  readonly topUp: AutoTopUp | undefined;
  readonly onSave: (topUp: AutoTopUp) => Promise<unknown>;
  readonly onClose: () => void;
};

/**
 * Zero counts as missing: a saved threshold of 0 shows as 5, while one of 8 * MICROS shows as 8.
 */
const dollarsOf = (micros: number | undefined, otherwise: number) =>
  micros ? micros / MICROS : otherwise;

/** Begins with the settings as they are when it is mounted. */
export function AutoTopUpDialog({ topUp, onSave, onClose }: AutoTopUpDialogProps) {
  const [threshold, setThreshold] = useState(dollarsOf(topUp?.thresholdMicros, 5));
  const [amount, setAmount] = useState(dollarsOf(topUp?.amountMicros, 20));
  // Falls back to 0 and not to a suggested sum, unlike the other two.
  const [limit, setLimit] = useState(dollarsOf(topUp?.monthlyLimitMicros, 0));
  // Compares with the amount as purchaseOf gives it, which is also what onSubmit saves, and not
  // with the number typed. A limit equal to it is enough: 40 fits a purchase of 40.
  const fits = limit >= purchaseOf(amount);

  return (
    <FormDialog
      title="Turn on auto top-up"
      description="When your balance drops low, Plenora adds credits with your saved card, up to a limit you set for each month. The first time, you pay for one top-up in your browser, which saves the card."
      action="Turn on"
      ready={fits}
      confirm="Lets Plenora charge your saved card up to the monthly limit"
      onSubmit={() =>
        onSave({
          enabled: true,
          thresholdMicros: threshold * MICROS,
          amountMicros: purchaseOf(amount) * MICROS,
          monthlyLimitMicros: limit * MICROS,
        })
      }
      onClose={onClose}
    >
      {() => (
        <FieldGroup>
          <DollarsField
            label="When the balance drops below"
            value={threshold}
            min={1}
            onChange={setThreshold}
          />
          <DollarsField
            label="Add"
            hint="From $20, in steps of $20."
            value={amount}
            min={20}
            onChange={setAmount}
          />
          <DollarsField
            label="Monthly limit"
            hint={
              fits
                ? 'Auto top-up stops for the month when it reaches this.'
                : 'Set a limit of at least the amount it adds.'
            }
            value={limit}
            min={0}
            onChange={setLimit}
          />
        </FieldGroup>
      )}
    </FormDialog>
  );
}
