export type Use = { count: number; readonly stop: () => void };

/**
 * Work that many need and only one has to do: it starts with the first who uses a key and stops with
 * the last. Gives the way to use a key, which gives the release.
 */
export function createShared<Key>(
  start: (key: Key) => () => void,
  uses: Map<Key, Use> = new Map(),
) {
  return (key: Key) => {
    const use = uses.get(key) ?? { count: 0, stop: start(key) };
    uses.set(key, use);
    use.count++;
    let used = true;
    return () => {
      if (!used) return;
      used = false;
      use.count--;
      if (use.count) return;
      uses.delete(key);
      use.stop();
    };
  };
}
