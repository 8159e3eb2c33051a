import { usePlace } from '#src/workspace/place.ts';
import { isManager } from '#src/workspace/place-store.ts';

/** As high as the form that those get who may write there: the dialog would leap up with it. */
export function LoadingSchedules() {
  const mayWrite = usePlace(isManager);
  return (
    <p role="status" className={mayWrite ? 'min-h-119' : undefined}>
      Loading scheduled requests…
    </p>
  );
}
