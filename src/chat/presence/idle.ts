import { type Clock, systemClock } from '#realtime/clock.ts';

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
  clock?: Clock;
};

/** Tells when the person has left the window, or the whole computer, alone for a while. */
export function watchIdle({
  onChange,
  quietMs,
  target = window,
  idleMs = IDLE_MS,
  clock = systemClock,
}: IdleOptions) {
  let lastInput = clock.now();
  let idle = false;
  let stopped = false;

  function setIdle(next: boolean) {
    if (stopped || next === idle) return;
    idle = next;
    onChange(idle);
  }

  function active() {
    lastInput = clock.now();
    setIdle(false);
  }

  const quiet = () => clock.now() - lastInput;

  async function askComputer() {
    // One that can't say is judged by this window alone.
    const elsewhere = (await quietMs?.().catch(() => undefined)) ?? Number.POSITIVE_INFINITY;
    setIdle(Math.min(elsewhere, quiet()) >= idleMs);
  }

  function check() {
    // Before that, whatever the computer says changes nothing.
    stopWait = clock.after(Math.max(CHECK_MS, idleMs - quiet()), check);
    if (quiet() >= idleMs) void askComputer();
  }

  for (const name of EVENTS) target.addEventListener(name, active, { passive: true });
  let stopWait = clock.after(idleMs, check);

  return {
    idle: () => idle,
    stop() {
      stopped = true;
      stopWait();
      for (const name of EVENTS) target.removeEventListener(name, active);
    },
  };
}
