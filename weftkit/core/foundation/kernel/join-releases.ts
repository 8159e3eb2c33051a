/** One release for all that an element bound, in the order in which it was bound. */
export function joinReleases(releases: Iterable<() => void>) {
  return () => {
    for (const release of releases) release();
  };
}
