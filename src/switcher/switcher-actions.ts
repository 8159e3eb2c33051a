import { entriesOf } from '#src/workspace/features.ts';
import type { Place } from '#src/workspace/place-store.ts';
import type { SwitcherRow } from '#src/workspace/regions.ts';
import type { SwitcherAction } from '#storybook/src/components/app/finding/quick-switcher.tsx';

/** What the features offer to do here, in its order. */
export const switcherActions = (place: Place): SwitcherAction[] =>
  entriesOf('switcherRows').flatMap(({ name, entry }) => {
    const row = (entry as (place: Place) => SwitcherRow | undefined)(place);
    return row ? [{ ...row, id: name }] : [];
  });
