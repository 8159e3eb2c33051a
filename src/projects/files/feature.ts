/*
 * Puts the list of a project's files and the strip of made ones into their regions.
 */
import { ProjectMadeStrip } from '#src/projects/files/made-strip.tsx';
import { ProjectFiles } from '#src/projects/files/project-files.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const projectFiles: Feature = {
  projectContext: { files: ProjectFiles },
  projectThreads: { made: ProjectMadeStrip },
};
