import { useState } from 'react';

/**
 * The value as it is kept. What was just saved counts until the answer that tells of it comes, or
 * another one.
 */
export function useKeptValue<Value>(value: Value) {
  const [saved, setSaved] = useState<{ value: Value; over: Value }>();
  const isNewest = saved?.over === value;
  // Once it is told of, others may go back to what it replaced.
  if (saved && !isNewest) setSaved(undefined);
  return [
    saved && isNewest ? saved.value : value,
    (next: Value) => setSaved({ value: next, over: value }),
  ] as const;
}
