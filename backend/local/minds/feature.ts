import { keyProcedures } from '#backend/local/minds/keys.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** Models that answer in place of a script. */
export const minds: Feature = { start: () => ({ procedures: { keys: keyProcedures } }) };
