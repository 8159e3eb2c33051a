/*
 * Shows a row of colour swatches as a listbox, with "no color" in front. The listbox works with
 * strings, so no colour is an empty string inside and null outside: `color ?? ''` goes in, `next
 * || null` comes out. Activation is manual, so the arrow keys move along the row without picking
 * anything.
 */
import { BanIcon, CheckIcon } from 'lucide-react';
import { motion } from 'motion/react';
import { TINTS } from '#storybook/src/components/app/mark-picker/mark-tint.ts';
import { MARK_COLORS, type Mark, markTitle } from '#storybook/src/lib/marks.ts';
import { snap } from '#storybook/src/lib/motion.ts';
import { Listbox, ListboxItem } from '#weftkit/bindings/listbox.tsx';

/**
 * `onPick` gets null when the colour is taken away.
 */
type ColorRowProps = Pick<Mark, 'color'> & { onPick: (color: string | null) => void };

/**
 * `relative` is needed by the ring around the chosen swatch, which is placed against it. That ring
 * has one `layoutId` for the whole row, so Motion slides it from the old swatch to the new one.
 */
const SWATCH =
  'relative grid size-6 place-items-center rounded-full outline-hidden transition-transform motion-safe:hover:scale-110 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2 focus-visible:ring-offset-popover motion-safe:active:scale-90';

/** Every colour, after the choice of none. */
export const ColorRow = ({ color, onPick }: ColorRowProps) => (
  <Listbox
    aria-label="Colors"
    orientation="horizontal"
    activation="manual"
    value={color ?? ''}
    onValueChange={(next) => onPick(next || null)}
    className="flex justify-between px-3.5 py-2.5"
  >
    {['' as const, ...MARK_COLORS].map((name) => (
      <ListboxItem
        key={name}
        value={name}
        aria-label={name ? markTitle(name) : 'No color'}
        className={SWATCH}
      >
        {(color ?? '') === name && (
          <motion.span
            layoutId="mark-color-ring"
            initial={false}
            transition={snap}
            className="pointer-events-none absolute -inset-1 rounded-full inset-ring-2 inset-ring-edge"
          />
        )}
        {name ? (
          <span className={`grid size-5 place-items-center rounded-full ${TINTS[name].swatch}`}>
            {color === name && <CheckIcon className="size-3 stroke-3 text-knob" />}
          </span>
        ) : (
          <span className="grid size-5 place-items-center rounded-full text-muted-foreground inset-ring inset-ring-edge">
            <BanIcon className="size-3" />
          </span>
        )}
      </ListboxItem>
    ))}
  </Listbox>
);
