/** A text as the page shows it: runs of spaces and line breaks are one space, and none is at its ends. */
export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();
