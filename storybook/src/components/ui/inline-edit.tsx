import type { ComponentProps } from 'react';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  InlineEditInput,
  InlineEditValue,
  InlineEdit as KitInlineEdit,
} from '#weftkit/bindings/inline-edit.tsx';

type InlineEditProps = Omit<ComponentProps<typeof KitInlineEdit>, 'children'> & {
  /** What the field is called while the text is edited. */
  readonly label: string;
  readonly maxLength?: number | undefined;
};

// Both at the same place, so that the text doesn't move when the field appears.
const TEXT = 'max-w-full rounded-sm bg-transparent px-1.5 py-0.5 text-start outline-hidden';

/** A name that is changed where it stands. It has the type of what is around it. */
export const InlineEdit = ({ label, maxLength, className, ...props }: InlineEditProps) => (
  <KitInlineEdit {...props} className={withClasses('-mx-1.5 flex min-w-0', className)}>
    <InlineEditValue
      dir="auto"
      className={`${TEXT} truncate hover:not-disabled:bg-accent focus-visible:ring-2 focus-visible:ring-ring`}
    />
    <InlineEditInput
      dir="auto"
      aria-label={label}
      maxLength={maxLength}
      className={`${TEXT} field-sizing-content min-w-12 bg-card ring-2 ring-ring`}
    />
  </KitInlineEdit>
);
