import { BotMemberCard } from '#src/bots/card/bot-member-card.tsx';
import { openBotComputer } from '#src/bots/computer/bot-computer-sheet.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** Knowing a bot: its card and its computer. */
export const botCard: Feature = {
  profileCards: { bot: BotMemberCard },
  offers: { openBotComputer },
};
