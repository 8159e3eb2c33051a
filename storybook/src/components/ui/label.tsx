/*
 * Gives the kit's label a look that fades and ignores presses while the field around it or the
 * control before it is disabled.
 */
import { styled } from '#storybook/src/lib/styled.tsx';
import { Label as KitLabel } from '#weftkit/bindings/label.tsx';

export const LABEL =
  'flex w-fit items-center gap-2 font-medium text-note select-none group-data-disabled/field:pointer-events-none group-data-disabled/field:opacity-50 peer-disabled:pointer-events-none peer-disabled:opacity-50 peer-data-disabled:pointer-events-none peer-data-disabled:opacity-50 in-data-disabled:opacity-50 in-data-disabled:pointer-events-none';

export const Label = styled(KitLabel, LABEL);
