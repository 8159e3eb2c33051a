/** Everything that the client can do, folder by folder. Who adds a feature adds its line here. */
import type { Feature } from '#src/workspace/regions.ts';

export const features: readonly Feature[] = [];
