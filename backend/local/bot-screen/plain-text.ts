/** The beginning of what stands on a screen, on one line. Whatever was written there, it is no mark-up in a chat. */
export const plainText = (text: string, longest: number): string =>
  text
    .slice(0, longest)
    .replace(/\s+/g, ' ')
    .replace(/[\\`*_[\]<>#@|~]/g, '\\$&');
