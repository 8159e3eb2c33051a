/**
 * Tells which components were drawn, by the hook that React keeps for its profiler.
 *
 * React looks for the hook when it is loaded: import this first, and what mounts things only after it.
 */
import { rpc } from '#src/lib/backend/link.ts';

type Fiber = {
  type: unknown;
  flags: number;
  child: Fiber | null;
  sibling: Fiber | null;
  alternate: Fiber | null;
};

const PERFORMED_WORK = 1;

const drawn = new Map<string, number>();
let pictures = 0;
let passedBy: string | undefined;

Object.assign(globalThis, {
  __REACT_DEVTOOLS_GLOBAL_HOOK__: {
    supportsFiber: true,
    renderers: new Map(),
    checkDCE() {},
    inject: () => 1,
    onScheduleFiberRoot() {},
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
    onCommitFiberRoot(_id: number, root: { current: Fiber }) {
      pictures++;
      count(root.current);
    },
  },
});

function count(fiber: Fiber) {
  const { type, flags, child, alternate } = fiber;
  if (typeof type === 'function') {
    const { displayName, name } = type as { displayName?: string; name: string };
    const known = displayName ?? name;
    if (known === passedBy) return;
    if (flags & PERFORMED_WORK) drawn.set(known, (drawn.get(known) ?? 0) + 1);
  }
  // An element that keeps its children was passed by.
  if (child === alternate?.child) return;
  for (let next = child; next; next = next.sibling) count(next);
}

/** How often each component was drawn while `act` ran, but for what is in `outside`. */
export async function rendersOf(
  act: () => unknown,
  outside?: string,
): Promise<Record<string, number>> {
  passedBy = outside;
  drawn.clear();
  await act();
  passedBy = undefined;
  return Object.fromEntries(drawn);
}

const CALM_MS = 300;

/** Waits until everything has loaded and nothing is drawn any more. */
export async function untilCalm() {
  let before: number;
  do {
    before = pictures;
    // What was asked for earlier has its answer by then, however busy the machine is.
    await rpc.users.current();
    await new Promise((resolve) => setTimeout(resolve, CALM_MS));
  } while (pictures !== before);
}
