import { auditProcedures } from '#backend/local/audit/procedures.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** The log of what the people who run a server do there. */
export const audit: Feature = {
  start({ events, tables }) {
    events.removed.listen((id) => {
      // The newest first, which are at the end.
      for (const row of tables.audit.in(id).toReversed()) tables.audit.delete(row.id);
    });
    return { procedures: { members: auditProcedures } };
  },
};
