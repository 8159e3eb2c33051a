/** What typed texts have to look like before it is worth asking the backend, which decides. */
import { EMAIL } from '#common/limits.ts';

export const looksLikeEmail = (text: string) => EMAIL.test(text.trim());

/** As codes are that come by e-mail. */
export const isMailedCode = (text: string) => /^[0-9]{6}$/.test(text.trim());

/** A mailed code, or one that whoever runs a server has made; people write those in groups. */
export const isResetCode = (text: string) =>
  isMailedCode(text) || text.replace(/[^a-z0-9]/gi, '').length >= 16;

const PASSWORD_LENGTH = 8;

export const isNewPassword = (text: string) => text.length >= PASSWORD_LENGTH;
