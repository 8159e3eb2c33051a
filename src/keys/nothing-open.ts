import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';

/** A popup that is open takes Escape for itself. */
export const nothingOpen = () => activeLayers().length === 0;
