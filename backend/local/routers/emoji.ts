/*
 * Keeps a server's own emoji. Listing them needs access to the server, while making and removing
 * need one of two rights; both of these change the table and then fire the server's emoji topic on
 * the hub.
 */
import { openPicture } from '#backend/local/people/pictures.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { permissionsOf, requireServer, requireVoice } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { dropPictures } from '#backend/local/shared/uploads.ts';
import type { Tables } from '#backend/local/tables.ts';

const NAME_LENGTH = 32;

export const emoji: Router<'emoji'> = {
  list({ serverId }, { me, tables }) {
    requireServer(tables, me, serverId);
    return emojiOf(tables, serverId).map(({ id, name, url }) => ({ id, name, url }));
  },

  create({ serverId, name, key }, call) {
    requireEmojiManager(call, serverId);
    requireVoice(call, serverId);
    const { tables, hub } = call;
    // Comes before the check for a repeat, which goes by the url: that works only while the same
    // key gives the same url.
    const url = openPicture(call, key);
    // The first try has made it, and only its answer was lost.
    if (tables.emoji.find((one) => one.server_id === serverId && one.url === url)) return;
    const id = crypto.randomUUID();
    tables.emoji.set(id, { id, server_id: serverId, name: freeName(tables, serverId, name), url });
    hub.fire(`emoji:server:${serverId}`);
  },

  remove({ serverId, id }, call) {
    requireEmojiManager(call, serverId);
    const { tables, hub } = call;
    const found = tables.emoji.get(id);
    // An id that is gone or belongs to another server is passed over without an error, so a repeat
    // does no harm and rights here don't reach elsewhere.
    if (found?.server_id !== serverId) return;
    tables.emoji.delete(id);
    dropPictures(call, [found.url]);
    hub.fire(`emoji:server:${serverId}`);
  },
};

const emojiOf = ({ emoji }: Tables, serverId: string) =>
  emoji.filter(({ server_id }) => server_id === serverId);

/** Of two with one name, only the first would ever show. */
function freeName(tables: Tables, serverId: string, name: string): string {
  const taken = new Set(emojiOf(tables, serverId).map((one) => one.name));
  let free = name;
  for (let number = 2; taken.has(free); number++) {
    // With wave and wave2 taken, the name becomes wave3. A name of 32 characters loses its last
    // one to a 2 and its last two to a 10, so the number never makes it longer than the limit.
    free = name.slice(0, NAME_LENGTH - String(number).length) + number;
  }
  return free;
}

function requireEmojiManager({ me, tables }: Call, serverId: string) {
  const can = permissionsOf(requireServer(tables, me, serverId), me._id);
  if (!can.includes('can_manage_emoji') && !can.includes('can_manage_server')) throw forbidden();
}
