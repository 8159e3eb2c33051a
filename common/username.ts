/** The account name that a typed name becomes: "Zoë Márquez!" signs in as "zoemarquez". */
export const username = (typed: string): string =>
  typed
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9._-]/g, '');
