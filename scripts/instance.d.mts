/**
 * Types for holding a place in a folder: `claim` resolves to a release function, or to undefined
 * once the holder has taken over the command line.
 */
export function namedUserData(commandLine: readonly string[]): string | undefined;
export function usualUserData(): string;
export function placeIn(folder: string, name: 'instance' | 'start' | 'build'): string;
export function handOver(place: string, commandLine: readonly string[]): Promise<boolean>;
export function claim(
  place: string,
  commandLine: readonly string[],
  hear: (commandLine: readonly string[]) => void,
): Promise<(() => void) | undefined>;
