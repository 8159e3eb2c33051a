import { type RefObject, useEffect } from 'react';
import { createReleases } from '#common/releases.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/** Those of every system, since people come from others. */
const KEYS = ['ctrl+f', 'meta+f'];

/** The usual key for searching leads to this field from everywhere, also while somebody writes. */
export function useSearchKey(field: RefObject<HTMLInputElement | null>) {
  useEffect(() => {
    const focus = () => {
      field.current?.focus();
      field.current?.select();
    };
    const releases = createReleases();
    for (const keys of KEYS) {
      releases.add(shortcuts.register(keys, focus, { allowInInput: true }));
    }
    return releases.release;
  }, [field]);
}
