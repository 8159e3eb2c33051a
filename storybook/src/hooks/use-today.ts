import { useSyncExternalStore } from 'react';
import { everyMinute } from '#storybook/src/hooks/every-minute.ts';

const startOfDay = () => new Date().setHours(0, 0, 0, 0);

/** When today began: whoever says "Yesterday" is drawn anew at midnight, and only then. */
export const useToday = (): number => useSyncExternalStore(everyMinute, startOfDay);
