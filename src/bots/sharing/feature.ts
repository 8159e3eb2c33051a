import { shareBot } from '#src/bots/sharing/share-bot.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** Handing copies of bots to others. */
export const botSharing: Feature = { offers: { shareBot } };
