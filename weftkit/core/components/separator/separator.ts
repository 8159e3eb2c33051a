/*
 * Defines a dividing line whose loose options are narrowed by one function, both at the start and
 * when they change, and then shown as a role and attributes.
 */
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

type Options = {
  readonly orientation?: string | undefined;
  readonly decorative?: boolean | undefined;
};

/**
 * Anything but the exact 'vertical' counts as horizontal, and a missing `decorative` as false.
 */
const separatorState = ({ orientation, decorative }: Options) => ({
  orientation: orientation === 'vertical' ? 'vertical' : 'horizontal',
  decorative: decorative === true,
});

export const separator = definePrimitive({
  name: 'separator',
  options: { orientation: 'string', decorative: 'boolean' },
  state: separatorState,
  sync: separatorState,
  agent: { shown: () => false },
  slots: (slot) => ({
    root: slot({
      // A mere line says nothing to people who don't see it.
      role: ({ decorative }) => (decorative ? 'none' : 'separator'),
      roles: ['none', 'separator'],
      state: ({ orientation }) => ({ orientation }),
      // Orientation means nothing under the role 'none', so only the data attribute stays.
      attrs: ({ orientation, decorative }) => ({
        'aria-orientation': decorative ? undefined : orientation,
        'data-orientation': orientation,
      }),
    }),
  }),
});
