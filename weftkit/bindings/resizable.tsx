/*
 * Binds the resizable primitive to React as three parts, each with `div` for its tag, and makes
 * the controller by which an owner outside the group reaches its api.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { resizable } from '#weftkit/core/components/resizable/resizable.ts';
import type { ResizableApi } from '#weftkit/core/components/resizable/resizable-api.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';

/** For an owner who calls the group from outside. */
export const createResizableController = () => createController<ResizableApi>();

export const {
  Root: Resizable,
  Panel: ResizablePanel,
  Handle: ResizableHandle,
} = createParts(resizable, { root: 'div', panel: 'div', handle: 'div' });
