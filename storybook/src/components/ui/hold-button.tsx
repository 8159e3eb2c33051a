/*
 * A button that acts on being held, not on a click. The kit's `bindHold` watches the element, and
 * the fill behind the label grows purely in CSS, from the `data-holding` and `data-held`
 * attributes and `--hold-delay`.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { bindHold } from '#weftkit/core/foundation/direct-manipulation/hold.ts';

/**
 * `ref` is needed here to bind the hold, and without `onClick` a mere click can't be given an
 * action.
 */
type HoldButtonProps = Omit<ButtonProps, 'ref' | 'onClick'> & {
  readonly onHold: () => void;
  /** Milliseconds. */
  readonly delay?: number;
};

/** Acts once it was held long enough, so its label should say that it has to be. */
export function HoldButton({
  onHold,
  delay = 1200,
  className,
  children,
  ...props
}: HoldButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  // Calls the latest `onHold`, so a new function on each render doesn't rebind and interrupt a
  // hold. Only a changed `delay` does.
  const hold = useEffectEvent(onHold);
  useEffect(() => {
    if (!button.current) return;
    return bindHold(button.current, {
      delay,
      onHold() {
        hold();
        return undefined;
      },
    });
  }, [delay]);
  return (
    <Button
      {...props}
      ref={button}
      className={withClasses('group/hold overflow-hidden', className)}
    >
      {(state) => (
        <>
          <span
            aria-hidden="true"
            className="absolute inset-y-0 start-0 w-0 bg-held ease-linear group-data-held/hold:w-full group-data-holding/hold:w-full group-data-holding/hold:transition-[width] group-data-holding/hold:duration-(--hold-delay) motion-reduce:transition-none"
          />
          <span className="relative">
            {typeof children === 'function' ? children(state) : children}
          </span>
        </>
      )}
    </Button>
  );
}
