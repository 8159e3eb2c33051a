/*
 * Lets the author of a message, and nobody else, take its embeds off: the list is emptied through
 * change, and the message stays.
 */
import { change } from '#backend/local/messages/posting.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { requireMessage } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const embeds: Router<'embeds'> = {
  remove({ id }, call) {
    const message = requireMessage(call.tables, call.me, id);
    if (message.author_id !== call.me._id) throw forbidden();
    change(call, id, { embeds: [] });
  },
};
