import { useEffect, useEffectEvent } from 'react';

type PlanWatch = {
  /** How often `onTick` is called, in milliseconds; not at all without it. */
  every?: number | undefined;
  onFocus: () => void;
  onTick?: () => void;
};

/** For answers that no live topic renews: whoever comes back to the window may have paid meanwhile. */
export function usePlanWatch({ every, onFocus, onTick }: PlanWatch) {
  const focus = useEffectEvent(onFocus);
  const tick = useEffectEvent(() => onTick?.());

  useEffect(() => {
    const listener = () => focus();
    window.addEventListener('focus', listener);
    return () => window.removeEventListener('focus', listener);
  }, []);

  useEffect(() => {
    if (every === undefined) return;
    const timer = setInterval(() => tick(), every);
    return () => clearInterval(timer);
  }, [every]);
}
