import type { Feature } from '#backend/local/shared/feature.ts';
import { audiencesOf } from '#backend/local/shared/rights.ts';

export const projects: Feature = {
  start: ({ tables }) => ({
    procedures: { projects: { audiences: (_, { me }) => audiencesOf(tables, me) } },
  }),
};
