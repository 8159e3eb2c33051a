import { passOnReports, reportProcedures } from '#backend/local/reports/procedures.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** What people tell the moderators of a server, or whoever runs the backend, about each other. */
export const reports: Feature = {
  start(backend) {
    const { events, tables } = backend;
    events.removed.listen((id) => {
      for (const { id: reportId, server_id } of tables.reports.values()) {
        if (server_id === id) tables.reports.delete(reportId);
      }
    });
    events.rights.listen(() => passOnReports(backend));
    return { procedures: { reports: reportProcedures } };
  },
};
