import { glide } from '#storybook/src/lib/motion.ts';

const STEP_S = 0.025;
const MAX_STEPS = 8;

/** How the rows of a list come in, each a little after the one before it. */
export const rise = (index: number, distance: number) => ({
  initial: { opacity: 0, y: distance },
  animate: { opacity: 1, y: 0 },
  transition: { ...glide, delay: STEP_S * Math.min(index, MAX_STEPS) },
});
