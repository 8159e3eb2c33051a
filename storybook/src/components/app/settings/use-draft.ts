import { useState } from 'react';

/** Belongs to the person until the value itself changes. */
export function useDraft<Value>(value: Value) {
  const [draft, setDraft] = useState(value);
  const [known, setKnown] = useState(value);
  if (known !== value) {
    setKnown(value);
    setDraft(value);
  }
  return [draft, setDraft] as const;
}
