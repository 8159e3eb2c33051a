import { useEffect, useRef } from 'react';

/** Whether the caller still shows: what goes on after a wait asks it, as the person may have left. */
export function useHere(isHere = true) {
  const here = useRef(isHere);
  useEffect(() => {
    here.current = isHere;
    return () => {
      here.current = false;
    };
  }, [isHere]);
  return here;
}
