import { page } from 'vitest/browser';

/**
 * What the app tells in passing. While it shows, its words are on the page twice: screen readers are told
 * them from a place that nobody sees.
 */
export const notice = (text: string | RegExp) => page.getByText(text).first();
