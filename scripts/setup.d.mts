/**
 * Types for the project's root folder and the search for an installed Chromium.
 */
export const ROOT: string;
export function findChromium(): string | undefined;
