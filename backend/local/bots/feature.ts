import { listTools } from '#backend/local/bots/first-tools.ts';
import { modelProcedures } from '#backend/local/bots/models/procedures.ts';
import { createPip } from '#backend/local/bots/pip.ts';
import { botProcedures } from '#backend/local/bots/procedures.ts';
import { removeBotsIn } from '#backend/local/bots/remove-bots.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

export const bots: Feature = {
  seed: (backend, save) => save(() => listTools(backend)),
  start(backend) {
    const pip = createPip(backend);
    backend.events.posted.listen((message) => backend.records.onceSaved(() => pip.hear(message)));
    backend.events.removed.listen((placeId) => removeBotsIn(backend, placeId));
    return {
      procedures: { bots: { ...botProcedures(pip), ...modelProcedures } },
      close: pip.close,
    };
  },
};
