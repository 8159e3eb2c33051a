import { createContext, use, useEffect, useState } from 'react';

/**
 * What a row of a long list remembers while it is scrolled away, by name.
 *
 * Outside of such a list nothing is kept, and `useKept` is a plain state.
 */
export const KeptState = createContext<Map<string, unknown> | undefined>(undefined);

export function useKept<Value>(name: string, initial: Value) {
  const kept = use(KeptState);
  const [value, setValue] = useState(() => (kept?.has(name) ? (kept.get(name) as Value) : initial));
  const set = (next: Value) => {
    kept?.set(name, next);
    setValue(next);
  };
  return [value, set] as const;
}

/** False in a row that comes back after it was scrolled away. */
export function useIsNew(): boolean {
  const kept = use(KeptState);
  const [isNew] = useState(() => !kept?.has('mounted'));
  useEffect(() => {
    kept?.set('mounted', true);
  }, [kept]);
  return isNew;
}
