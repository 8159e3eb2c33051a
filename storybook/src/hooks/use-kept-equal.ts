import { useRef } from 'react';
import { keepEqual } from '#realtime/keep-equal.ts';

/** The same object until something in it changes. */
export function useKeptEqual<Value>(value: Value): Value {
  const kept = useRef(value);
  kept.current = keepEqual(kept.current, value);
  return kept.current;
}
