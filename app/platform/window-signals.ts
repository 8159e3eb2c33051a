/*
 * Gives each window event a signal of its own: `signals` is for emitting, `on` fits as the `on` of
 * a `PlatformWindow`.
 */
import type { PlatformWindow, WindowEvents } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

type Signals = {
  /**
   * An event added to `WindowEvents` fails to compile until it gets its signal below.
   */
  [Name in keyof WindowEvents]: ReturnType<typeof createSignal<WindowEvents[Name]>>;
};

/** What a window tells, and how it is listened to. */
export function createWindowSignals() {
  const signals: Signals = {
    close: createSignal(),
    closed: createSignal(),
    show: createSignal(),
    hide: createSignal(),
    minimize: createSignal(),
    restore: createSignal(),
    focus: createSignal(),
    fullscreen: createSignal(),
    navigated: createSignal(),
    wanted: createSignal(),
    gone: createSignal(),
  };
  const on: PlatformWindow['on'] = (event, listener) => signals[event].listen(listener);
  return { signals, on };
}
