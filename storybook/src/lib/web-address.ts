/** Whether an address that somebody else names leads to a page, and does nothing else. */
export const isWebAddress = (url: string): boolean => /^https?:/i.test(url) && URL.canParse(url);
