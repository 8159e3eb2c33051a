import { useState } from 'react';
import type { AutoTopUp } from '#backend/records/billing.ts';
import { DollarsField } from '#storybook/src/components/app/billing/dollars-field.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { FieldGroup } from '#storybook/src/components/ui/field.tsx';
import { MICROS, purchaseOf } from '#storybook/src/lib/usage/money.ts';

type AutoTopUpDialogProps = {
  readonly open: boolean;
  readonly topUp: AutoTopUp | undefined;
  readonly onOpenChange: (open: boolean) => void;
  readonly onSave: (topUp: AutoTopUp) => void;
};

const dollarsOf = (micros: number | undefined, otherwise: number) =>
  micros ? micros / MICROS : otherwise;

/** Begins with the settings as they are when it is mounted. */
export function AutoTopUpDialog({ open, topUp, onOpenChange, onSave }: AutoTopUpDialogProps) {
  const [threshold, setThreshold] = useState(dollarsOf(topUp?.thresholdMicros, 5));
  const [amount, setAmount] = useState(dollarsOf(topUp?.amountMicros, 20));
  const [limit, setLimit] = useState(dollarsOf(topUp?.monthlyLimitMicros, 0));
  const fits = limit >= purchaseOf(amount);

  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Turn on auto top-up</DialogTitle>
          <DialogDescription>
            When your balance drops low, Plenora adds credits with your saved card, up to a limit
            you set for each month. The first time, you pay for one top-up in your browser, which
            saves the card.
          </DialogDescription>
        </DialogHeader>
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
        <DialogFooter>
          <Button
            disabled={!fits}
            data-agent-confirm="Lets Plenora charge your saved card up to the monthly limit"
            onClick={() =>
              onSave({
                enabled: true,
                thresholdMicros: threshold * MICROS,
                amountMicros: purchaseOf(amount) * MICROS,
                monthlyLimitMicros: limit * MICROS,
              })
            }
          >
            Turn on
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
