import type { RoutingPolicy } from '#common/routing/policy.ts';

/** How a bot's models are chosen, as whoever may change it sees it. */
export type BotRouting = {
  /** Models that its maker has turned off. */
  hidden: string[];
  policy?: RoutingPolicy;
  /** Whether the policy is in force; else the bot has a model of its own. */
  enabled: boolean;
  /** The last one that somebody wrote for it. */
  customPolicy?: RoutingPolicy;
};
