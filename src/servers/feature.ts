import { ServerHeader } from '#src/servers/server-header.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const servers: Feature = {
  navigationHeader: { server: ServerHeader },
};
