import { Instructions, Memory, Repositories } from '#src/project-context/sections.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** What the bots of a project go by. */
export const projectContext: Feature = {
  projectContext: { repositories: Repositories, instructions: Instructions, memory: Memory },
};
