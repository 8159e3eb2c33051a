/** Says yes a few times in a while, so that what fails again and again is left alone. */
export function createFewTimes(count: number, ms: number, now: () => number) {
  let before: number[] = [];
  return () => {
    const at = now();
    before = before.filter((each) => at - each < ms);
    if (before.length >= count) return false;
    before.push(at);
    return true;
  };
}
