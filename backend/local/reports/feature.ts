import { reportProcedures } from '#backend/local/reports/procedures.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** What people tell the moderators of a server, or whoever runs the backend, about each other. */
export const reports: Feature = {
  start({ events, tables, hub }) {
    events.removed.listen((id) => {
      for (const { id: reportId, server_id } of tables.reports.values()) {
        if (server_id === id) tables.reports.delete(reportId);
      }
    });
    // Moderators can't time out who has left.
    events.left.listen(({ serverId }) => hub.fire(`reports:server:${serverId}`));
    return { procedures: { reports: reportProcedures } };
  },
};
