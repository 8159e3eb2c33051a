import { type RefObject, useEffect } from 'react';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/** The usual key for searching leads to this field from everywhere, also while somebody writes. */
export function useSearchKey(field: RefObject<HTMLInputElement | null>) {
  useEffect(() => {
    const focus = () => {
      field.current?.focus();
      field.current?.select();
    };
    return shortcuts.register('mod+f', focus, { allowInInput: true });
  }, [field]);
}
