/*
 * Answers with the audiences that `audiencesOf` finds for the caller.
 */
import { audiencesOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const projects: Router<'projects'> = {
  audiences: (_, { me, tables }) => audiencesOf(tables, me),
};
