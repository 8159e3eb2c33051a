import { saidTo } from '#backend/local/orders/said-to.ts';

/** What is said to a bot, without the call itself, as it was typed or picked. */
export const withoutCalls = (text: string, name?: string): string =>
  ((name && saidTo(name, text)) ?? text)
    .replace(/\[@[^\]]*\]\([^)]*\)|@[\w.-]*\w/g, ' ')
    .replaceAll('’', "'")
    .replace(/\s+/g, ' ')
    .replace(/^[\s,:]+/, '')
    .trim();
