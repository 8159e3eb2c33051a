import { createTurns } from '#common/turns.ts';

/** What bots do on the page and what the person takes back of it, one after the other. */
export const inTurn = createTurns();
