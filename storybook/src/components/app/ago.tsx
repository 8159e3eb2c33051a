import { useSyncExternalStore } from 'react';
import { everyMinute } from '#storybook/src/hooks/every-minute.ts';
import { ago } from '#storybook/src/lib/format-time.ts';

/** How long ago that was, in words that stay true however long they are on screen. */
export const Ago = ({ at }: { readonly at: number }) =>
  useSyncExternalStore(everyMinute, () => ago(at));
