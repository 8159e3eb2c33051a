import { useState } from 'react';

/**
 * A list that is edited before it is saved whole: what others save meanwhile stays in it, and what was
 * added and removed here holds. Answers with a way to put one in, or take it out.
 */
export function useEditedList(given: readonly string[]) {
  const [edits, setEdits] = useState<ReadonlyMap<string, boolean>>(new Map());
  const list = [...new Set([...given, ...edits.keys()])].filter((item) => edits.get(item) ?? true);
  const put = (item: string, isIn: boolean) => setEdits((now) => new Map(now).set(item, isIn));
  return [list, put] as const;
}
