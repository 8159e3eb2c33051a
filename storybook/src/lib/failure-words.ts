/** What a failure says for itself, or `otherwise` where it says nothing. */
export const failureWords = (failure: unknown, otherwise: string): string =>
  (failure instanceof Error && failure.message) || otherwise;
