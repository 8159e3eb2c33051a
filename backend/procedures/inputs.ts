/** Input checks that several routers share. */
import { z } from 'zod';
import { MAX_FILE_NAME, MAX_TEXT } from '#common/limits.ts';

/** For a procedure that takes nothing. */
export const nothing = z.undefined();

export const id = z.string().min(1).max(200);

/** A server's id, or "dm:" and a conversation's. */
export const room = id;

/** What a server, channel or category is called. */
export const placeName = z.string().trim().min(1).max(100);

export const forumTag = z.string().trim().min(1).max(20);

const markWord = z.string().max(40).nullable();

/** The icon and colour of a place; null where nothing is picked. */
export const mark = { icon: markWord, color: markWord };

/** What comes in with a name can be given that name again. */
export const fileName = z.string().trim().min(1).max(MAX_FILE_NAME);

export const MAX_FILES = 10;

export const messageText = z.string().max(MAX_TEXT);
