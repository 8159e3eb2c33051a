/** Before which of the others something that is held at the height `y` would land. */
export const dropIndex = (others: readonly Element[], y: number) =>
  others.filter((other) => {
    const { top, height } = other.getBoundingClientRect();
    return top + height / 2 < y;
  }).length;
