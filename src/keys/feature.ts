/*
 * Runs the stepping shortcuts in the background, without drawing anything.
 */
import { StepKeys } from '#src/keys/step-keys.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const keys: Feature = { background: { keys: StepKeys } };
