/*
 * Dresses the kit's radios and lays their group out as a grid.
 */
import type { ComponentProps } from 'react';
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  Radio as KitRadio,
  RadioGroup as KitRadioGroup,
  RadioIndicator as KitRadioIndicator,
  type RadioGroupProps,
} from '#weftkit/bindings/radio.tsx';

export const RadioGroup = <Value extends string | null = string | null>({
  className,
  ...props
}: RadioGroupProps<Value>) => (
  <KitRadioGroup {...props} className={withClasses('grid gap-2.5', className)} />
);

export const RadioIndicator = styled(
  KitRadioIndicator,
  'size-1.75 rounded-full bg-primary-foreground',
);

/**
 * The dot is only the default content, so children that are passed replace it. The `after` layer
 * adds 4px on each side for the pointer: 18px become 26px. `peer` lets a label that follows fade
 * with it.
 */
export const Radio = ({
  className,
  children = <RadioIndicator />,
  ...props
}: ComponentProps<typeof KitRadio>) => (
  <KitRadio
    {...props}
    className={withClasses(
      'peer relative grid size-4.5 shrink-0 place-items-center rounded-full bg-card inset-ring-[1.25px] inset-ring-input transition-colors after:absolute after:-inset-1 data-checked:bg-primary data-disabled:opacity-50 data-checked:inset-ring-0 aria-invalid:inset-ring-destructive',
      className,
    )}
  >
    {children}
  </KitRadio>
);
