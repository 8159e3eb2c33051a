import { useEffect, useState } from 'react';
import { getProject, refetchProject, useProject } from '#src/projects/use-project.ts';

/**
 * Whether something that a project doesn't hold is gone. It may be so new that the answer at hand is
 * older: the project is asked once more before anybody is told.
 *
 * `missing` names it, and is undefined while the project holds it.
 */
export function useIsGone(groupId: string, missing: string | undefined): boolean {
  const [looked, setLooked] = useState<string>();
  const failed = useProject(groupId, ({ error }) => !!error);
  useEffect(() => {
    // Whoever shows the project goes on trying.
    if (missing === undefined || failed) return;
    let wanted = true;
    void refetchProject(groupId).then(() => {
      if (wanted && !getProject(groupId).error) setLooked(missing);
    });
    return () => {
      wanted = false;
    };
  }, [groupId, missing, failed]);
  return missing !== undefined && looked === missing;
}
