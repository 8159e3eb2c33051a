import { setUpBot } from '#src/bots/setup/setup-dialog.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** Making a bot, and changing one, by talking about it. */
export const botSetup: Feature = { offers: { setUpBot } };
