import { useState } from 'react';

/** Belongs to the person until the value itself changes, unless they hold it. */
export function useDraft<Value>(value: Value, held = false, begun = value) {
  const [draft, setDraft] = useState(begun);
  const [known, setKnown] = useState(value);
  if (known !== value) {
    setKnown(value);
    if (!held) setDraft(value);
  }
  return [draft, setDraft] as const;
}
