import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { ConnectorCommand } from '#backend/records/command.ts';

export const connectors = {
  commands: procedure(z.object({ channelId: id })).answers<ConnectorCommand[]>(),
};
