/**
 * The one door for what comes from outside: a page or a frame, the message bus, another program.
 *
 * Nobody could catch there what our answer throws. It is logged, and the program goes on.
 */
export function guarded<Values extends unknown[]>(hear: (...values: Values) => unknown) {
  const tell = (error: unknown) => console.error('[Plenora] what came from outside failed:', error);
  return (...values: Values) => {
    try {
      const done = hear(...values);
      if (done instanceof Promise) done.catch(tell);
    } catch (error) {
      tell(error);
    }
  };
}
