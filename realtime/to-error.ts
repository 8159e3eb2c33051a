/** Anything can be thrown; what is shown or kept is an error. */
export const toError = (failure: unknown) =>
  failure instanceof Error ? failure : new Error(String(failure));
