import { memo, type ReactNode } from 'react';
import { KeptState } from '#storybook/src/hooks/use-kept.ts';

type Kept = Map<string, Map<string, unknown>>;

/** What each row of a list remembers while it isn't mounted. */
export function keptOf(kept: Kept, key: string) {
  const known = kept.get(key);
  if (known) return known;
  const own = new Map<string, unknown>();
  kept.set(key, own);
  return own;
}

/** One row's content, drawn anew only when the list has another one for it. */
export const ListRow = memo(({ kept, row }: { kept: Map<string, unknown>; row: ReactNode }) => (
  <KeptState value={kept}>{row}</KeptState>
));
