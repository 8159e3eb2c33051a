import type { Tables } from '#backend/local/tables.ts';

/** How often work may be handed on from bot to bot. */
export const MAX_HOPS = 3;

/** How many bots have handed on what this one works on. */
export const hopsOf = ({ workers }: Tables, botId: string): number => workers.get(botId)?.hops ?? 0;
