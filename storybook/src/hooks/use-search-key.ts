import { type RefObject, useEffect } from 'react';
import { registerShortcut } from '#storybook/src/lib/register-shortcut.ts';

/** The usual key for searching leads to this field from everywhere, also while somebody writes. */
export function useSearchKey(field: RefObject<HTMLInputElement | null>) {
  useEffect(() => {
    const focus = () => {
      field.current?.focus();
      field.current?.select();
    };
    return registerShortcut('f', focus, { allowInInput: true });
  }, [field]);
}
