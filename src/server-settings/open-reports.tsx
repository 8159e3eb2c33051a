import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';

/** How many reports wait for the person in the open server, in words; nothing while there is none. */
export function useOpenReports(): string | undefined {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  const moderates = usePlace((place) => can(place, 'can_timeout'));
  const { data: count = 0 } = useQuery(
    'reports.list',
    { serverId },
    { enabled: moderates, pick: (reports) => reports.length },
  );
  if (!moderates || !count) return;
  return count === 1 ? '1 open report' : `${count} open reports`;
}

/** Behind the name of their page. */
export function ReportsMark() {
  const reports = useOpenReports();
  return reports && <UnreadDot label={reports} className="ms-auto" />;
}
