import type { PlanStep } from '#backend/records/project.ts';

/** "2 of 5" */
export const planCount = (steps: readonly PlanStep[]): string =>
  `${steps.filter(({ status }) => status === 'done').length} of ${steps.length}`;
