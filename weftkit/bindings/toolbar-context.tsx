/** How components that are no parts of a toolbar join the one they stand in. */
import { createContext, useContext, useMemo } from 'react';
import type { HandleOf } from '#weftkit/bindings/handle.ts';
import { reading } from '#weftkit/bindings/preview.ts';
import type { toolbar } from '#weftkit/core/components/toolbar/toolbar.ts';

export const ToolbarContext = createContext<HandleOf<typeof toolbar> | undefined>(undefined);

/** Whether the group of the toolbar that is around is disabled. */
export const ToolbarGroupContext = createContext(false);

/** Reads the scope of the toolbar around; nothing where there is none. */
export function useToolbarScope() {
  const handle = useContext(ToolbarContext);
  const disabled = useContext(ToolbarGroupContext);
  return useMemo(
    () => handle && reading(handle, () => handle.api.internal.scopeIn(disabled)),
    [handle, disabled],
  );
}
