import type { ServerRow } from '#backend/local/storage/rows.ts';

const KEY = 'an Anthropic key';

/** What a model needs to think for people's bots, and where they add it. A business server has its own. */
export const keyAndPlace = (server: ServerRow | undefined): string =>
  `${KEY} in the settings, under “${server?.kind === 'business' ? 'Billing' : 'Models'}”`;

export const tellsOfKeys = (text: string): boolean => text.includes(KEY);

const NOT_DAILY =
  /\b(?:every|each)\s+(?:week|month|year|hour|minute|weekday|weekend|other day|(?:mon|tues|wednes|thurs|fri|satur|sun)day)|\b(?:weekly|monthly|hourly)\b/i;
const NEEDS_MODEL =
  /\b(?:translat\w*|weather|news|prices?|flights?|stocks?|homework|poems?|stor(?:y|ies)|essays?|draws?|paints?|codes?|advice|search the web|look up|chats?)\b/i;

/** What bots can't do of a job without a model, to be said before one is made for it. */
export const beyondScript = (job: string, server: ServerRow | undefined): string[] => [
  ...(NOT_DAILY.test(job)
    ? ['By itself it works at the same time each day, or else when somebody asks.']
    : []),
  ...(NEEDS_MODEL.test(job) ? [`For the rest it needs a model: add ${keyAndPlace(server)}.`] : []),
];
