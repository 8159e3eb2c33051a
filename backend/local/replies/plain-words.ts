import { z } from 'zod';
import { plainNames } from '#common/texts/references.ts';

/** For what a bot writes where it shows as plain text: people name others by links, and bots copy them. */
export const plainWords = z.string().overwrite(plainNames).trim().min(1);
