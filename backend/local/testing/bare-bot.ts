import { features } from '#backend/local/features.ts';

const { botThings: _, ...others } = features;

/** For a backend whose bot has nothing yet but its list: `newBackend(withBareBot)`. */
export const withBareBot = { features: others };
