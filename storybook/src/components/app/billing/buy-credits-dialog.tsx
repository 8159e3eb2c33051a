import { usePurchase } from '#storybook/src/components/app/billing/dollars-field.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';

type BuyCreditsDialogProps = {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly onContinue: (micros: number) => void;
};

export function BuyCreditsDialog({ open, onOpenChange, onContinue }: BuyCreditsDialogProps) {
  const { micros, field } = usePurchase();
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Add credits</DialogTitle>
          <DialogDescription>
            Credits you buy last 12 months. You pay in your browser, with Stripe.
          </DialogDescription>
        </DialogHeader>
        {field}
        <DialogFooter>
          <Button
            data-agent-confirm="Opens payment for the credits"
            onClick={() => onContinue(micros)}
          >
            Continue to payment
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
