/*
 * Offers the lending of a screen to the workspace under `screenLoans`.
 */
import { loans } from '#src/bot-screen/loans.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const botScreen: Feature = {
  screenLoans: { lend: loans },
};
