import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';

/** As high as the form that those get who may write there: the dialog would leap up with it. */
export function LoadingSchedules() {
  const mayWrite = usePlace((place) => can(place, 'can_schedule_bot_work'));
  return (
    <p role="status" className={mayWrite ? 'min-h-119' : undefined}>
      Loading scheduled requests…
    </p>
  );
}
