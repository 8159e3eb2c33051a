export type Release = () => void;

/**
 * Groups what has to stop together.
 *
 * `release` runs the newest first and all of them, even when one throws; a
 * second call does nothing. What is added after that is released at once, so
 * that a start which finishes late leaves nothing behind.
 */
export function createReleases() {
  let held: Release[] | undefined = [];

  return {
    add(release: Release) {
      if (held) held.push(release);
      else release();
    },

    release() {
      const releases = held?.reverse() ?? [];
      held = undefined;
      const failures: unknown[] = [];
      for (const release of releases) {
        try {
          release();
        } catch (failure) {
          failures.push(failure);
        }
      }
      if (failures.length > 1) throw new AggregateError(failures, 'Several releases failed');
      if (failures.length) throw failures[0];
    },
  };
}
