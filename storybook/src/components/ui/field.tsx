/*
 * Dresses the kit's form field parts and arranges them. The parts find each other through
 * `data-slot` and `data-*` attributes instead of props: a field colours its label when invalid,
 * and a label restyles itself when it wraps a field. Renaming a slot therefore breaks styles
 * elsewhere. Only the error has logic of its own, deciding between given children, a list of
 * messages and nothing.
 */
import { type ComponentProps, isValidElement, type ReactNode } from 'react';
import { LABEL } from '#storybook/src/components/ui/label.tsx';
import { styled, styledElement, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  FieldDescription as KitDescription,
  FieldError as KitError,
  Field as KitField,
  FieldGroup as KitGroup,
  FieldLabel as KitLabel,
  FieldLegend as KitLegend,
  FieldSet as KitSet,
} from '#weftkit/bindings/field.tsx';

/**
 * Sets of checkboxes or radio buttons stand closer together than other fields.
 */
export const FieldSet = styled(
  KitSet,
  'flex min-w-0 flex-col gap-4 has-data-[slot=checkbox-group]:gap-2.5 has-data-[slot=radio-group]:gap-2.5',
);

type LegendProps = ComponentProps<typeof KitLegend> & { readonly variant?: 'legend' | 'label' };

export const FieldLegend = ({ variant = 'legend', className, ...props }: LegendProps) => (
  <KitLegend
    data-variant={variant}
    {...props}
    className={withClasses(
      ['wrap-anywhere mb-2 font-medium', variant === 'label' ? 'text-note' : 'text-title'],
      className,
    )}
  />
);

/** Fields in it that ask for it stand in a row as soon as the group is wide enough. */
export const FieldGroup = styled(
  KitGroup,
  'group/field-group @container/field-group flex w-full flex-col gap-3.5',
);

const ROW =
  'flex-row items-center gap-3 *:data-[slot=field-content]:flex-1 *:data-[slot=field-label]:flex-1';
/**
 * `responsive` repeats the row's classes with a prefix because Tailwind only finds class names
 * written out in full. It measures the container named `field-group`, so outside a `FieldGroup` it
 * stays a column.
 */
const ORIENTATIONS = {
  vertical: 'flex-col gap-1.25',
  horizontal: ROW,
  responsive:
    'flex-col gap-1.25 @md/field-group:flex-row @md/field-group:items-center @md/field-group:gap-3 @md/field-group:*:data-[slot=field-content]:flex-1 @md/field-group:*:data-[slot=field-label]:flex-1',
} as const;

type FieldProps = ComponentProps<typeof KitField> & {
  readonly orientation?: keyof typeof ORIENTATIONS;
};

export const Field = ({ orientation = 'vertical', className, ...props }: FieldProps) => (
  <KitField
    role="group"
    data-orientation={orientation}
    {...props}
    className={withClasses(
      [
        'group/field flex w-full min-w-0 data-invalid:**:data-[slot=field-label]:text-destructive',
        ORIENTATIONS[orientation],
      ],
      className,
    )}
  />
);

export const FieldContent = styledElement(
  'div',
  'field-content',
  'flex min-w-0 flex-1 flex-col gap-0.5',
);

/** Around a whole field it is a card, which lights up while the control in it is checked. */
export const FieldLabel = styled(
  KitLabel,
  `${LABEL} wrap-anywhere has-[>[data-slot=field]]:w-full has-[>[data-slot=field]]:rounded-lg has-[>[data-slot=field]]:p-3 has-[>[data-slot=field]]:inset-ring has-[>[data-slot=field]]:inset-ring-edge has-[>[data-slot=field]]:has-data-checked:bg-primary-soft has-[>[data-slot=field]]:has-data-checked:inset-ring-primary-line has-[>[data-slot=field]]:in-data-disabled:opacity-100`,
);

/**
 * Shares the slot of a real label, so it turns red and stretches in a row as one does. It is a
 * plain element because inside a label that wraps the field a second label would be nested.
 */
export const FieldTitle = styledElement('div', 'field-label', `${LABEL} wrap-anywhere`);

export const FieldDescription = styled(
  KitDescription,
  'wrap-anywhere text-pretty font-normal text-muted-foreground text-note [&_a]:underline [&_a]:underline-offset-3',
);

type ErrorProps = Omit<ComponentProps<typeof KitError>, 'children'> & {
  readonly children?: ReactNode;
  /** What failed; the same words count once. */
  readonly errors?: readonly ({ readonly message?: string } | undefined)[] | undefined;
};

/**
 * Children win over `errors`. Where there is something to say, `match` defaults to true so that it
 * shows; with neither prop given, the kit's error is rendered without children and decides for
 * itself.
 */
export function FieldError({ children, errors, match, className, ...props }: ErrorProps) {
  const content = isEmpty(children) ? listOf(errors) : children;
  // An empty list, or children that are null, false or an empty string, mean that there is no
  // error now, so nothing is rendered.
  if (content === undefined && (errors || children !== undefined)) return undefined;
  return (
    <KitError
      match={match ?? (content === undefined ? undefined : true)}
      {...props}
      {...(content !== undefined && { children: content })}
      className={withClasses('wrap-anywhere text-destructive text-note', className)}
    />
  );
}

/**
 * The number 0 counts as content.
 */
const isEmpty = (children: ReactNode) =>
  !isValidElement(children) && (children == null || children === false || children === '');

/**
 * No messages give undefined, which the caller takes as nothing to say.
 */
function listOf(errors: ErrorProps['errors'] = []): ReactNode {
  // A set keeps the order of first appearance: "Too short" twice leaves one entry, which is
  // returned as plain text, while two different messages become a list.
  const messages = [...new Set(errors.map((error) => error?.message))];
  if (messages.length < 2) return messages[0];
  return (
    <ul className="ms-4 list-disc">
      {messages.map((message) => message && <li key={message}>{message}</li>)}
    </ul>
  );
}
