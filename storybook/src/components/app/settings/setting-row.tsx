/**
 * A row of a settings page: what it's about, and its control.
 *
 * It carries its anchor, where the search leads, and shows what it is given; whoever draws it saves what
 * it reports. The rows beside this one each know one kind of control.
 */
import type { ComponentProps, ReactNode } from 'react';
import { LABEL } from '#storybook/src/components/ui/label.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/** Lights up where the search, or the way back, has led. */
export const LANDED = 'motion-safe:data-landed:animate-landed';

export type SettingTexts = { readonly label: string; readonly hint?: ReactNode };

type SettingRowProps = Omit<ComponentProps<'div'>, 'id'> &
  Pick<SettingTexts, 'hint'> & {
    readonly label: ReactNode;
    /** The id of the row's control, which the label then names. */
    readonly htmlFor?: string | undefined;
    /** Without one, it is the control's id; null for a row that nothing leads to. */
    readonly anchor?: string | null | undefined;
    /** The hint's own id, for a control that is described by it. */
    readonly hintId?: string | undefined;
    /** The label's own id, for a control that is named by it. */
    readonly labelId?: string | undefined;
  };

/** In a narrow frame the control stands below its texts. */
export const STACKS = '@max-[40rem]/settings:flex-col @max-[40rem]/settings:items-stretch';

export const SettingRow = ({
  label,
  hint,
  htmlFor,
  anchor = htmlFor,
  hintId,
  labelId,
  className,
  children,
  ...props
}: SettingRowProps) => (
  <div
    data-slot="setting-row"
    {...props}
    data-setting={anchor ?? undefined}
    className={cn('flex min-h-13 min-w-0 items-center gap-x-4 gap-y-2', LANDED, className)}
  >
    <div className="flex min-w-0 flex-1 flex-col">
      {htmlFor === undefined ? (
        <span id={labelId} className={cn(LABEL, 'wrap-anywhere text-body select-auto')}>
          {label}
        </span>
      ) : (
        <label id={labelId} htmlFor={htmlFor} className={cn(LABEL, 'wrap-anywhere text-body')}>
          {label}
        </label>
      )}
      {hint && (
        <span id={hintId} className="wrap-anywhere text-pretty text-muted-foreground text-note">
          {hint}
        </span>
      )}
    </div>
    {children}
  </div>
);
