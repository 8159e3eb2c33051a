/**
 * Types the function that slows Node's HTTP servers throughout the process.
 */
export function makeLinesUneven(): void;
