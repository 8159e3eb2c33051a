import { onTestFinished } from 'vitest';
import { sourceOf } from '#weftkit/core/foundation/kernel/modality.ts';

type Listener = EventListenerOrEventListenerObject | null;
type Options = boolean | AddEventListenerOptions;
type Ledger<Target extends EventTarget> = ReturnType<typeof createLedger<Target>>;
type Observer = {
  observe(target: Node, ...rest: unknown[]): void;
  unobserve?(target: Node): void;
  disconnect(): void;
};

/**
 * Counts, until the test ends, the listeners and observers that code adds and leaves behind.
 *
 * What hangs on an element outside the page is not counted: it goes with the element.
 *
 * `const left = countLeftovers(); ...; expect(left()).toEqual({ listeners: 0, observers: 0 })`
 */
export function countLeftovers() {
  // The first to ask what the person uses starts to listen, once for as long as the page lives.
  sourceOf();
  const listeners = createLedger<EventTarget>();
  const observers = createLedger<Node>();
  watchListeners(listeners);
  for (const kind of [MutationObserver, ResizeObserver, IntersectionObserver]) {
    watchObservers(kind.prototype, observers);
  }
  return () => ({ listeners: listeners.size(), observers: observers.size() });
}

/** Counts, until the test ends, the timers that are set from now on and still have to run. */
export function countTimers() {
  const pending = new Set<unknown>();
  const { setTimeout, clearTimeout } = window;
  onTestFinished(() => {
    Object.assign(window, { setTimeout, clearTimeout });
  });
  Object.assign(window, {
    setTimeout(run: (...given: unknown[]) => void, ms?: number, ...given: unknown[]) {
      const timer = setTimeout(() => {
        pending.delete(timer);
        run(...given);
      }, ms);
      pending.add(timer);
      return timer;
    },
    clearTimeout(timer: number | undefined) {
      pending.delete(timer);
      clearTimeout(timer);
    },
  });
  return () => pending.size;
}

/** What is held at each target, by who holds it and under which name. */
function createLedger<Target extends EventTarget>() {
  const held = new Map<Target, Map<unknown, Set<string>>>();
  return {
    add(target: Target, holder: unknown, name = '') {
      const holders = held.get(target) ?? new Map<unknown, Set<string>>();
      held.set(target, holders.set(holder, (holders.get(holder) ?? new Set()).add(name)));
    },
    remove(target: Target, holder: unknown, name = '') {
      held.get(target)?.get(holder)?.delete(name);
    },
    removeAll(holder: unknown) {
      for (const holders of held.values()) holders.delete(holder);
    },
    size() {
      let size = 0;
      for (const [target, holders] of held) {
        if (target instanceof Node && !target.isConnected) continue;
        for (const names of holders.values()) size += names.size;
      }
      return size;
    },
  };
}

function watchListeners(ledger: Ledger<EventTarget>) {
  const nameOf = (type: string, options?: Options) =>
    `${type} ${typeof options === 'object' ? !!options.capture : !!options}`;

  // The test runner gives the window functions of its own, past the prototype.
  for (const holder of [EventTarget.prototype, window]) {
    const { addEventListener, removeEventListener } = holder;

    holder.addEventListener = function (type: string, listener: Listener, options?: Options) {
      addEventListener.call(this, type, listener, options);
      const { once, signal } = typeof options === 'object' ? options : {};
      if (!listener || signal?.aborted) return;
      const name = nameOf(type, options);
      ledger.add(this, listener, name);
      const forget = () => ledger.remove(this, listener, name);
      if (once) addEventListener.call(this, type, forget, options);
      if (signal) addEventListener.call(signal, 'abort', forget, { once: true });
    };
    holder.removeEventListener = function (type: string, listener: Listener, options?: Options) {
      removeEventListener.call(this, type, listener, options);
      ledger.remove(this, listener, nameOf(type, options));
    };
    onTestFinished(() => {
      Object.assign(holder, { addEventListener, removeEventListener });
    });
  }
}

function watchObservers(prototype: Observer, ledger: Ledger<Node>) {
  const { observe, unobserve, disconnect } = prototype;
  prototype.observe = function (target, ...rest) {
    observe.call(this, target, ...rest);
    ledger.add(target, this);
  };
  if (unobserve) {
    prototype.unobserve = function (target) {
      unobserve.call(this, target);
      ledger.remove(target, this);
    };
  }
  prototype.disconnect = function () {
    disconnect.call(this);
    ledger.removeAll(this);
  };
  onTestFinished(() => {
    Object.assign(prototype, { observe, disconnect }, unobserve && { unobserve });
  });
}
