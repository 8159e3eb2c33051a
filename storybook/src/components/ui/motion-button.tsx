import { motion } from 'motion/react';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** A button that can be animated. */
export const MotionButton = motion.create(Button);
