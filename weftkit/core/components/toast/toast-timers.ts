/**
 * How long each toast still stays on screen.
 *
 * Time stands still while there's any reason for it, such as a pointer over the toasts, and for a toast
 * whose button is working. One that is out of view keeps the time it had left.
 */

type ShownToast = {
  readonly id: string;
  readonly version: number;
  /** In milliseconds. */
  readonly duration: number;
  readonly held: boolean;
};

type Countdown = {
  readonly version: number;
  readonly duration: number;
  remaining: number;
  startedAt?: number | undefined;
  timer?: ReturnType<typeof setTimeout>;
};

// Timers that should wait longer ring at once. Nobody sees a toast for 24 days.
const LONGEST_MS = 2 ** 31 - 1;

/**
 * `expire` closes a toast, and tells whether it did. The clock counts milliseconds, and must not follow
 * the system's time, which people set.
 */
export function createToastTimers(expire: (id: string) => boolean, now = () => performance.now()) {
  const countdowns = new Map<string, Countdown>();
  const reasons = new Set<string>();
  let shown: readonly ShownToast[] = [];

  const remainingOf = ({ remaining, startedAt }: Countdown) =>
    startedAt === undefined ? remaining : Math.max(0, remaining - (now() - startedAt));

  const stop = (countdown: Countdown) => {
    clearTimeout(countdown.timer);
    countdown.remaining = remainingOf(countdown);
    countdown.startedAt = undefined;
  };

  const start = (id: string, countdown: Countdown) => {
    if (countdown.startedAt !== undefined || countdown.remaining > LONGEST_MS) return;
    countdown.startedAt = now();
    countdown.timer = setTimeout(() => {
      countdown.remaining = 0;
      countdown.startedAt = undefined;
      if (expire(id) || countdowns.get(id) !== countdown) return;
      countdown.remaining = countdown.duration;
      apply();
    }, countdown.remaining);
  };

  const apply = () => {
    for (const [id, countdown] of countdowns) {
      if (!shown.some((toast) => toast.id === id)) stop(countdown);
    }
    for (const { id, version, duration, held } of shown) {
      let countdown = countdowns.get(id);
      if (countdown?.version !== version) {
        if (countdown) stop(countdown);
        countdown = { version, duration, remaining: duration };
        countdowns.set(id, countdown);
      }
      if (held || reasons.size) stop(countdown);
      else start(id, countdown);
    }
  };

  return {
    /** Takes the toasts on screen, and the ids of all that are still queued. */
    update(next: readonly ShownToast[], queued: readonly string[]) {
      shown = next;
      for (const [id, countdown] of countdowns) {
        if (queued.includes(id)) continue;
        stop(countdown);
        countdowns.delete(id);
      }
      apply();
    },
    pause(reason: string) {
      reasons.add(reason);
      apply();
    },
    resume(reason: string) {
      if (reasons.delete(reason)) apply();
    },
    isPaused: () => reasons.size > 0,
    /** In milliseconds; nothing for a toast that was never shown. */
    remaining(id: string) {
      const countdown = countdowns.get(id);
      return countdown && remainingOf(countdown);
    },
    destroy() {
      for (const countdown of countdowns.values()) stop(countdown);
      countdowns.clear();
      shown = [];
    },
  };
}
