export const ROOT: string;
export function findProgram(names: string[]): string | undefined;
export function findChromium(): string | undefined;
export function installDebian(packages: string[]): boolean;
export function setUp(): string;
export function setUpTests(): void;
