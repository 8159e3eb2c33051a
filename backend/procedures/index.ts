/** Every procedure of the backend, by router. */
export const procedures = {};

export type Procedures = typeof procedures;
