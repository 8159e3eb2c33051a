/** How the app moves: what a widget does when it appears, when it settles and when it goes. */
import type { Transition } from 'motion/react';

/** Shows and hides. */
export const glide: Transition = { duration: 0.18, ease: [0.2, 0.75, 0.3, 1] };

/** Settles quickly, with a little spring. */
export const snap: Transition = { type: 'spring', duration: 0.28, bounce: 0.25 };

/** Leaves. */
export const exit: Transition = { duration: 0.12, ease: 'easeOut' };
