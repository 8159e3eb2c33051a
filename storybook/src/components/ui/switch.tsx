/*
 * Gives the kit's switch its track, its knob and two sizes. The track's classes also size and move
 * the knob, as its direct child.
 */
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { Switch as KitSwitch, type SwitchProps, SwitchThumb } from '#weftkit/bindings/switch.tsx';

/**
 * The way is the track's width less its padding and the knob: 9 - 1 - 4.5 = 3.5, and 7.5 - 1 - 3.5
 * = 3. Change one number and the others must follow. Translation ignores writing direction, hence
 * the negative values.
 */
const SIZES = {
  default:
    'h-5.5 w-9 *:size-4.5 *:data-checked:translate-x-3.5 rtl:*:data-checked:-translate-x-3.5',
  sm: 'h-4.5 w-7.5 *:size-3.5 *:data-checked:translate-x-3 rtl:*:data-checked:-translate-x-3',
} as const;

type Props = Omit<SwitchProps, 'children'> & { readonly size?: keyof typeof SIZES };

export const Switch = ({ size = 'default', className, ...props }: Props) => (
  <KitSwitch
    data-size={size}
    {...props}
    className={withClasses(
      [
        'peer relative shrink-0 rounded-full bg-input p-0.5 transition-colors after:absolute after:-inset-1 data-checked:bg-primary data-disabled:not-data-checked:opacity-50 data-disabled:data-checked:bg-fixed',
        SIZES[size],
      ],
      className,
    )}
  >
    <SwitchThumb className="block rounded-full bg-knob shadow-knob transition-[translate,background-color] duration-move data-checked:bg-primary-foreground in-data-disabled:data-checked:bg-fixed-knob in-data-disabled:data-checked:shadow-none motion-reduce:transition-none" />
  </KitSwitch>
);
