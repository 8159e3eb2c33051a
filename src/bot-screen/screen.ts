/**
 * The one agent of this window: for bots that help the person, and for the app's own forms.
 *
 * Made as early as possible, since it only hears of what changes from then on.
 */
import { createAgent } from '#weftkit/core/page/agent/agent.ts';

const ASK_MS = 120_000;

export const screen = createAgent({ timeout: ASK_MS, allow: ({ confirm }) => !confirm });
