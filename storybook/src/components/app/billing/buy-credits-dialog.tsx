/*
 * Asks how many credits to buy and hands the amount to onContinue in micros.
 */
import { usePurchase } from '#storybook/src/components/app/billing/dollars-field.tsx';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';

type BuyCreditsDialogProps = {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly onContinue: (micros: number) => Promise<unknown>;
};

export function BuyCreditsDialog({ open, onClose, onContinue }: BuyCreditsDialogProps) {
  // Has to run before the early return: React needs the same hooks in each render, and this keeps
  // the amount while the dialog is closed.
  const { micros, field } = usePurchase();
  if (!open) return null;
  return (
    <FormDialog
      title="Add credits"
      description="Credits you buy last 12 months. You pay in your browser, with Stripe."
      action="Continue to payment"
      confirm="Opens payment for the credits"
      onSubmit={() => onContinue(micros)}
      onClose={onClose}
    >
      {() => field}
    </FormDialog>
  );
}
