export function namedUserData(commandLine: readonly string[]): string | undefined;
export function usualUserData(): string;
export function instanceAddress(folder: string): string;
export function handOver(address: string, commandLine: readonly string[]): Promise<boolean>;
