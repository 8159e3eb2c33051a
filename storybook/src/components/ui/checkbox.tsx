/*
 * Draws the kit's checkbox with an indicator that shows a check or a minus. The box colours itself
 * from the kit's data attributes, and the indicator picks its icon from the kit's state, so
 * neither keeps a state here.
 */
import { Check, Minus } from 'lucide-react';
import type { ComponentProps } from 'react';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  type CheckboxProps,
  Checkbox as KitCheckbox,
  CheckboxIndicator as KitIndicator,
} from '#weftkit/bindings/checkbox.tsx';
import type { Indeterminate } from '#weftkit/core/foundation/forms/toggle-control.ts';

/** Takes the colour of the brand around it, where there is one. */
const FILLED =
  'data-checked:bg-(--brand,var(--primary)) data-checked:text-(--brand-ink,var(--primary-foreground)) data-checked:inset-ring-0 data-indeterminate:bg-(--brand,var(--primary)) data-indeterminate:text-(--brand-ink,var(--primary-foreground)) data-indeterminate:inset-ring-0';

/**
 * The `after` element reaches beyond the box on each side and makes it easier to hit without
 * changing its size. Children replace the default indicator, so whoever passes some has to draw
 * the mark too.
 */
export const Checkbox = <Checked extends boolean | Indeterminate = boolean>({
  className,
  children = <CheckboxIndicator />,
  ...props
}: CheckboxProps<Checked>) => (
  <KitCheckbox
    {...props}
    className={withClasses(
      `peer relative grid size-4.5 shrink-0 place-items-center rounded-xs bg-card inset-ring-[1.25px] inset-ring-input transition-colors after:absolute after:-inset-1 data-disabled:opacity-50 aria-invalid:inset-ring-destructive ${FILLED}`,
      className,
    )}
  >
    {children}
  </KitCheckbox>
);

/**
 * Children are taken out and dropped, since the icon always comes from the state. The starting and
 * ending styles fade it in and out; it scales only where motion is welcome.
 */
export const CheckboxIndicator = ({
  className,
  children: _children,
  ...props
}: ComponentProps<typeof KitIndicator>) => (
  <KitIndicator
    {...props}
    className={withClasses(
      'grid place-items-center transition-[opacity,scale] duration-quick data-ending-style:opacity-0 data-starting-style:opacity-0 motion-safe:data-ending-style:scale-50 motion-safe:data-starting-style:scale-50',
      className,
    )}
  >
    {({ indeterminate }) => {
      // Indeterminate is asked first and wins, whatever else the state says.
      const Icon = indeterminate ? Minus : Check;
      return <Icon aria-hidden="true" strokeWidth={3} className="size-3.25 stroke-3" />;
    }}
  </KitIndicator>
);
