/*
 * Asks for a price before a seat is given, and shows it in a dialog that somebody has to confirm.
 * The hook keeps the person and their quote together, and hands back a function that starts the
 * process and the dialog to draw. On confirming, the same quote that was shown goes along with the
 * member's id.
 */
import { useState } from 'react';
import type { SeatQuote } from '#backend/records/billing.ts';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';

type Steps = {
  /** Nothing where that failed. */
  quote: (memberId: string) => Promise<SeatQuote | undefined>;
  /**
   * Gets the quote that the person agreed to, not a fresh one.
   */
  give: (memberId: string, quote: SeatQuote) => unknown;
};

/** Says what a seat costs before somebody gets it. The caller draws `element`. */
export function useGiveSeat({ quote, give }: Steps) {
  // Stays set after the dialog closes, and the next quote replaces it. `open` alone says whether
  // the dialog shows.
  const [asked, setAsked] = useState<{ id: string; name: string; quote: SeatQuote }>();
  const [open, setOpen] = useState(false);
  // Undefined when a paid seat is free. The text, the button and its confirmation all follow from
  // this.
  const charge = asked?.quote.charge;
  return {
    // Waits for the quote before touching any state, so the dialog can't open without a price.
    // After a failed quote nothing changes.
    async openGive(id: string, name: string) {
      const quoted = await quote(id);
      if (!quoted) return;
      setAsked({ id, name, quote: quoted });
      setOpen(true);
    },
    element: asked && (
      <AlertDialog open={open} onOpenChange={(next) => setOpen(next)}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>Give {asked.name} a seat?</AlertDialogTitle>
            <AlertDialogDescription>{sayCharge(charge)}</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>Cancel</AlertDialogCancel>
            <AlertDialogAction
              data-agent-confirm={`Gives ${asked.name} a seat${charge ? ' and charges for one more' : ''}`}
              onClick={() => void give(asked.id, asked.quote)}
            >
              {charge ? 'Add a seat and give it' : 'Give seat'}
            </AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    ),
  };
}

/**
 * Leaves out the price when it isn't known, and the rest of the sentence still reads well. With 4
 * seats at 3000 cents it says "4 seats at $30 each".
 */
function sayCharge(charge: SeatQuote['charge'] | undefined): string {
  if (!charge) return "A paid seat is free, so there's no new charge.";
  const { seats, priceCents } = charge;
  const each = priceCents === undefined ? '' : ` at ${dollars(priceCents)} each`;
  return `Every seat is taken, so this adds one: ${seats} seats${each}. The card on file pays now for the rest of this period, and the seat brings credits for the same share of the month.`;
}

/**
 * Drops the cents only when they are zero: 3000 gives `$30`, and 2550 gives `$25.50`.
 */
export const dollars = (cents: number): string => `$${(cents / 100).toFixed(2).replace('.00', '')}`;
