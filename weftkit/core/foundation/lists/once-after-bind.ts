import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';

/** Gives a way to ask for a write, which many parts may do while they bind: it runs once for all. */
export function onceAfterBind(write: () => void) {
  let asked = false;
  return () => {
    if (asked) return;
    asked = true;
    afterBind(() => {
      asked = false;
      write();
    });
  };
}
