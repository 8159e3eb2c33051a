/** Input checks that several routers share. */
import { z } from 'zod';
import { MAX_TEXT } from '#src/limits.ts';

/** For a procedure that takes nothing. */
export const nothing = z.undefined();

export const id = z.string().min(1).max(200);

/** A server's id, or "dm:" and a conversation's. */
export const room = id;

export const MAX_FILES = 10;

export const messageText = z.string().max(MAX_TEXT);
