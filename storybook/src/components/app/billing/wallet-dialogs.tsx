/** What people are asked before credits go into a wallet, or somebody's use of it is limited. */
import { useId, useState } from 'react';
import type { Wallet, WalletLimit } from '#backend/records/billing.ts';
import { DollarsField, usePurchase } from '#storybook/src/components/app/billing/dollars-field.tsx';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Radio, RadioGroup } from '#storybook/src/components/ui/radio-group.tsx';
import { MICROS, usd } from '#storybook/src/lib/usage/money.ts';

/**
 * `buy` pays by card, `move` takes credits that the person has already bought.
 */
export type AddWay = 'buy' | 'move';

type WalletAddDialogProps = {
  readonly open: boolean;
  readonly name: string;
  /**
   * Gets the amount in micros and the way that was chosen, so one handler serves both.
   */
  readonly onAdd: (micros: number, way: AddWay) => Promise<unknown>;
  readonly onClose: () => void;
};

/**
 * The chosen way changes the action's words: buying goes on to payment, while moving names the
 * amount, since it happens right there.
 */
export function WalletAddDialog({ open, name, onAdd, onClose }: WalletAddDialogProps) {
  const [way, setWay] = useState<AddWay>('buy');
  // The hook owns the amount and gives back the field to draw, so the action's label and
  // `onSubmit` use the same number.
  const { micros, field } = usePurchase();
  // Comes after the hooks, as React requires. While the caller keeps this mounted, the way and the
  // amount outlast closing and are there when it opens again.
  if (!open) return null;
  return (
    <FormDialog
      title={`Add credits to ${name}`}
      description="Buy them with your card in your browser, or move credits you already bought."
      action={way === 'buy' ? 'Continue to payment' : `Move ${usd(micros)}`}
      confirm="Adds credits to this wallet, and that can't be undone"
      onSubmit={() => onAdd(micros, way)}
      onClose={onClose}
    >
      {() => (
        <>
          <RadioGroup
            aria-label="How to add"
            value={way}
            onValueChange={(next) => next && setWay(next as AddWay)}
          >
            <Way value="buy" label="Buy with your card" />
            <Way value="move" label="Move from your bought credits" />
          </RadioGroup>
          {field}
          <Alert role="note">
            <AlertTitle>Adding credits is final</AlertTitle>
            <AlertDescription>
              They stay in {name}'s wallet for anyone it pays for. You can't take them back, and
              used credits aren't refunded.
            </AlertDescription>
          </Alert>
        </>
      )}
    </FormDialog>
  );
}

/**
 * The `value` is typed as `AddWay`, so the group can only hand back one of the two ways, which is
 * what the cast in `onValueChange` relies on.
 */
function Way({ value, label }: { value: AddWay; label: string }) {
  // Ties the label to its radio, so a click on the words selects it. The id has to differ between
  // the two options.
  const id = useId();
  return (
    <div className="flex items-center gap-2.5">
      <Radio id={id} value={value} />
      <label htmlFor={id}>{label}</label>
    </div>
  );
}

type LimitDialogProps = {
  /**
   * Whose limit it is, with the name to show and the amount in force, if there is one.
   */
  readonly limit: WalletLimit;
  /**
   * Only changes what the description says happens once the limit is reached.
   */
  readonly business: Wallet['business'];
  /**
   * Undefined takes the limit away, while 0 is a limit that allows nothing.
   */
  readonly onSave: (micros: number | undefined) => Promise<unknown>;
  readonly onClose: () => void;
};

/** For one person, or for a project's budget. It begins with what holds when it is mounted. */
export function LimitDialog({ limit, business, onSave, onClose }: LimitDialogProps) {
  const { subject, name, monthlyLimitMicros } = limit;
  // Kept in dollars for the field and turned back into micros on saving. Without a limit it starts
  // at 20: `20 * MICROS / MICROS`. The `??` lets an existing limit of 0 stay 0. Later changes to
  // `limit` don't reach this state, so `WalletFields` sets a key by subject to start afresh for
  // each one.
  const [dollars, setDollars] = useState((monthlyLimitMicros ?? 20 * MICROS) / MICROS);
  // The subject's prefix tells a project from a person, and that decides the wording throughout:
  // "budget" or "limit".
  const isProject = subject.startsWith('project:');
  const what = isProject ? 'budget' : 'limit';
  return (
    <FormDialog
      title={`${name}'s monthly ${what}`}
      description={limitHint(isProject, business)}
      action="Save"
      confirm={`Changes how much ${name} can draw from this wallet`}
      other={{
        label: `No ${what}`,
        confirm: `Lets ${name} draw from this wallet without a ${what}`,
        // The second action skips the amount in the field and saves no limit.
        onSubmit: () => onSave(undefined),
      }}
      onSubmit={() => onSave(dollars * MICROS)}
      onClose={onClose}
    >
      {() => (
        <DollarsField
          label={isProject ? 'Budget each month' : 'Limit each month'}
          value={dollars}
          min={0}
          max={10_000}
          onChange={setDollars}
        />
      )}
    </FormDialog>
  );
}

/**
 * What happens at the limit differs: a project's bots stop, and so do a person's where `business`
 * is true. Elsewhere the next wallet in line takes over. The project case comes first, as it reads
 * the same for both values of `business`.
 */
function limitHint(isProject: boolean, business: boolean): string {
  if (isProject) {
    return "How much this project's bots can draw from the server's wallet each month. At the budget, they stop until it's raised or the month ends.";
  }
  return business
    ? "How much they can draw from this wallet each month. At the limit, their bots stop until it's raised or the month ends."
    : 'How much they can draw from this wallet each month. Past it, the next wallet in line pays for them.';
}
