import type { LucideIcon } from 'lucide-react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#storybook/src/components/ui/tooltip.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type VoiceButtonProps = Omit<ButtonProps, 'children' | 'onClick'> & {
  readonly icon: LucideIcon;
  /** What a press does. */
  readonly label: string;
  /** Absent where the button is no toggle. */
  readonly pressed?: boolean | undefined;
  /** Why it can't be used now. */
  readonly locked?: string | undefined;
  /** What is under way. */
  readonly busy?: string | undefined;
  readonly onClick: () => unknown;
  readonly iconClassName?: string | undefined;
};

/** Never hides why it can't be used: it stays in reach of the pointer and the keyboard to say so. */
export function VoiceButton({
  icon: Icon,
  label,
  pressed,
  locked,
  busy,
  onClick,
  iconClassName,
  className,
  ...props
}: VoiceButtonProps) {
  const tip = busy ?? locked ?? label;
  const held = busy !== undefined || locked !== undefined;
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <Button
            {...props}
            aria-label={tip}
            aria-pressed={pressed}
            aria-disabled={held || undefined}
            aria-busy={busy !== undefined || undefined}
            // A press that takes its time shows by `busy` alone.
            onClick={held ? undefined : () => void onClick()}
            className={cn(held && 'opacity-50', className as string)}
          />
        }
      >
        {busy === undefined ? <Icon className={iconClassName ?? ''} /> : <QuietSpinner />}
      </TooltipTrigger>
      <TooltipContent>{tip}</TooltipContent>
    </Tooltip>
  );
}

/** For what is switched in the user bar. `off` says that it is, such as a muted microphone. */
export const VoiceBarButton = ({ off, ...props }: VoiceButtonProps & { readonly off: boolean }) => (
  <VoiceButton
    variant="ghost"
    size="icon-sm"
    iconClassName={off ? 'text-destructive' : undefined}
    {...props}
  />
);

export const VoiceCardButton = (props: VoiceButtonProps) => (
  <VoiceButton size="sm" variant={props.pressed ? 'default' : 'secondary'} {...props} />
);
