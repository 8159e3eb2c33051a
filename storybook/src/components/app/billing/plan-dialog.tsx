/*
 * Lets a person pick one of the offered plans and hands its id to onContinue. The pick starts at
 * the first offer and follows the radio group, and the form is ready while there is one. The
 * present plan, if named, stands above the group as a plain row that can't be picked.
 */
import { Check } from 'lucide-react';
import { useId, useState } from 'react';
import type { PlanOffer } from '#backend/records/billing.ts';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Radio, RadioGroup } from '#storybook/src/components/ui/radio-group.tsx';

type PlanDialogProps = {
  /** The name of the present plan. */
  readonly current?: string | undefined;
  /**
   * Shown in the order given, which also decides the first pick. The ids have to differ, as they
   * serve as keys, radio values and parts of element ids.
   */
  readonly offers: readonly PlanOffer[];
  readonly onContinue: (offerId: string) => Promise<unknown>;
  readonly onClose: () => void;
};

/**
 * An empty value from the radio group is ignored, so a pick can be changed but not cleared. Each
 * radio is named by plan and price alone, which keeps the list of what it includes out of its
 * name.
 */
export function PlanDialog({ current, offers, onContinue, onClose }: PlanDialogProps) {
  // Read on mount only: offers that change later don't move the pick. Without offers it is an
  // empty string, which keeps the form from being ready.
  const [picked, setPicked] = useState(offers[0]?.id ?? '');
  // Put before each offer's id, so that a label finds its own radio even if another element on the
  // page uses the same offer id.
  const id = useId();
  return (
    <FormDialog
      title="Choose a plan"
      description="You pay in your browser, with Stripe."
      action="Continue to payment"
      ready={!!picked}
      confirm="Opens payment for the plan you picked"
      onSubmit={() => onContinue(picked)}
      onClose={onClose}
    >
      {() => (
        <div className="grid gap-2.5">
          {current && (
            <div className="flex items-center justify-between gap-3 rounded-lg border border-dashed px-3.5 py-2.5">
              <span className="wrap-anywhere font-medium">{current}</span>
              <Badge variant="secondary">Your plan</Badge>
            </div>
          )}
          <RadioGroup
            aria-label="Available plans"
            value={picked}
            onValueChange={(next) => next && setPicked(next)}
          >
            {offers.map(({ id: offer, name, price, includes }) => (
              <label
                key={offer}
                htmlFor={`${id}-${offer}`}
                className="flex items-start gap-3 rounded-lg px-3.5 py-2.75 inset-ring inset-ring-edge has-data-checked:bg-primary-soft has-data-checked:inset-ring-primary-line"
              >
                <Radio
                  id={`${id}-${offer}`}
                  value={offer}
                  aria-label={price ? `${name}, ${price}` : name}
                  className="mt-0.25"
                />
                <span className="flex min-w-0 flex-1 flex-col gap-0.5">
                  <span className="wrap-anywhere font-medium">{name}</span>
                  {price && <span className="text-note">{price}</span>}
                  {includes.map((line) => (
                    <span
                      key={line}
                      className="flex items-start gap-1.5 text-muted-foreground text-note"
                    >
                      <Check aria-hidden="true" className="mt-0.5 size-3.5 shrink-0" />
                      {line}
                    </span>
                  ))}
                </span>
              </label>
            ))}
          </RadioGroup>
        </div>
      )}
    </FormDialog>
  );
}
