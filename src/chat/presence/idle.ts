import type { Release } from '#src/lib/releases.ts';

export const IDLE_MS = 300_000;
const CHECK_MS = 15_000;
const EVENTS = ['pointerdown', 'pointermove', 'keydown', 'wheel', 'touchstart'];

export type IdleOptions = {
  /** Called on every switch between idle and active. */
  onChange: (idle: boolean) => void;
  /** How long the whole computer has been without input, in milliseconds. */
  quietMs?: () => Promise<number>;
  /** Where input is heard. */
  target?: EventTarget;
  idleMs?: number;
  now?: () => number;
  every?: (task: () => void, period: number) => Release;
};

function everyInterval(task: () => void, period: number): Release {
  const timer = setInterval(task, period);
  return () => clearInterval(timer);
}

/** Tells when the person has left the window, or the whole computer, alone for a while. */
export function watchIdle({
  onChange,
  quietMs,
  target = window,
  idleMs = IDLE_MS,
  now = Date.now,
  every = everyInterval,
}: IdleOptions) {
  let lastInput = now();
  let idle = false;
  let stopped = false;

  function setIdle(next: boolean) {
    if (stopped || next === idle) return;
    idle = next;
    onChange(idle);
  }

  function active() {
    lastInput = now();
    setIdle(false);
  }

  async function check() {
    // A computer that can't say is judged by this window alone.
    const elsewhere = (await quietMs?.().catch(() => undefined)) ?? Number.POSITIVE_INFINITY;
    setIdle(Math.min(elsewhere, now() - lastInput) >= idleMs);
  }

  for (const name of EVENTS) target.addEventListener(name, active, { passive: true });
  const stopChecks = every(() => void check(), CHECK_MS);

  return {
    idle: () => idle,
    stop() {
      stopped = true;
      stopChecks();
      for (const name of EVENTS) target.removeEventListener(name, active);
    },
  };
}
