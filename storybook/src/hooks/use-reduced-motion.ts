/*
 * Draws a component anew when `isMotionReduced` answers differently after a notice from
 * `watchReducedMotion`.
 */
import { useSyncExternalStore } from 'react';
import { isMotionReduced, watchReducedMotion } from '#storybook/src/lib/reduced-motion.ts';

export const useReducedMotion = () => useSyncExternalStore(watchReducedMotion, isMotionReduced);
