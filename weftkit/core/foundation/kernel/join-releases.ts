type Release = (() => void) | undefined;

/**
 * One release for all that a list holds by then, in the order in which it was bound.
 *
 * It empties the list, so that a second release does nothing, and the list can be filled again.
 */
export function joinReleases(releases: Release[]) {
  return () => {
    for (const release of releases.splice(0)) release?.();
  };
}
