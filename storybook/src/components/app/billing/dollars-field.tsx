/** Fields for amounts of money, in whole dollars. */
import { useState } from 'react';
import { Field, FieldDescription, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { FIELD_SIZES, TEXT_FIELD } from '#storybook/src/components/ui/field-look.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { MICROS, purchaseOf } from '#storybook/src/lib/usage/money.ts';
import { NumberInput, NumberInputControl } from '#weftkit/bindings/number-input.tsx';

const FORMAT: Intl.NumberFormatOptions = {
  style: 'currency',
  currency: 'USD',
  maximumFractionDigits: 0,
};

const LEAST = 20;
const MOST = 500;

type DollarsFieldProps = {
  readonly label: string;
  readonly hint?: string | undefined;
  readonly value: number;
  readonly min: number;
  readonly max?: number;
  readonly step?: number;
  /** An emptied field is at its least. */
  readonly onChange: (dollars: number) => void;
};

export function DollarsField({
  label,
  hint,
  value,
  min,
  max = MOST,
  step = 1,
  onChange,
}: DollarsFieldProps) {
  // Its least shows only once it is left: whoever types on would otherwise write behind that.
  const [emptied, setEmptied] = useState(false);
  return (
    <Field>
      <FieldLabel>{label}</FieldLabel>
      <NumberInput
        value={emptied ? null : value}
        min={min}
        max={max}
        step={step}
        format={FORMAT}
        locale="en-US"
        onValueChange={(next) => {
          setEmptied(next === null);
          onChange(next ?? min);
        }}
        onValueCommit={() => setEmptied(false)}
      >
        <NumberInputControl className={cn(TEXT_FIELD, FIELD_SIZES.default, 'tabular-nums')} />
      </NumberInput>
      {hint && <FieldDescription>{hint}</FieldDescription>}
    </Field>
  );
}

/** How much to buy. It stays what it was while its dialog is closed. */
export function usePurchase() {
  const [dollars, setDollars] = useState(LEAST);
  return {
    /** As it is bought: in steps. */
    micros: purchaseOf(dollars) * MICROS,
    field: (
      <DollarsField
        label="Amount"
        hint="From $20, in steps of $20."
        value={dollars}
        min={LEAST}
        step={LEAST}
        onChange={setDollars}
      />
    ),
  };
}
