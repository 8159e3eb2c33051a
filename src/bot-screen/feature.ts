import { loans } from '#src/bot-screen/loans.ts';
import { ScreenCalls } from '#src/bot-screen/screen-calls.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const botScreen: Feature = {
  background: { botScreen: ScreenCalls },
  screenLoans: { lend: loans },
};
