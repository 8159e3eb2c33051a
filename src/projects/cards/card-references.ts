/** Cards that texts refer to. */
import type { CardGroup, ProjectRecord } from '#backend/records/project.ts';
import type { Release } from '#common/releases.ts';
import { plainLetters } from '#common/search/plain-letters.ts';
import { createWatchers } from '#common/watchers.ts';
import { systemClock } from '#realtime/clock.ts';
import { live, sockets } from '#src/lib/backend/link.ts';
import { openProject } from '#src/projects/where/place-in-project.ts';
import { openTicket } from '#src/projects/where/where.ts';
import type { ReferenceSource } from '#src/workspace/regions.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** All cards of a server are much, and each change brings them anew: nobody listens for longer. */
const HELD_MS = 60_000;

/**
 * These outlast a change of server: only the subscription that notifies them is replaced.
 */
const watchers = createWatchers();
/**
 * One server's board is listened to at a time; asking for another lets this one go.
 */
let held: { serverId: string; release: Release; lapse: Release } | undefined;

function letGo() {
  held?.lapse();
  held?.release();
  held = undefined;
}
// The subscription ends with the account it was opened under.
sockets.onAccountChange(letGo);

/** The cards as far as they are known, which are asked for by being wanted. */
function groupsOf(serverId: string | undefined): readonly CardGroup[] {
  if (serverId === undefined) return [];
  const board = live.query('projects.board', { serverId });
  if (held?.serverId !== serverId) {
    letGo();
    held = { serverId, release: board.subscribe(watchers.notify), lapse: () => {} };
  }
  // Each call puts the end off anew: wanted at 0 s and again at 50 s, the board is let go at 110
  // s. Without stopping the earlier timer it would go at 60 s.
  held.lapse();
  held.lapse = systemClock.after(HELD_MS, letGo);
  // Empty until the board has arrived; the subscription then notifies the watchers, who can ask
  // again.
  return board.getSnapshot().data ?? [];
}

/**
 * Gives the group's id along with the card, because opening a card needs both.
 */
function find(groups: readonly CardGroup[], id: string) {
  for (const { groupId, records } of groups) {
    const card = records.find((record) => record.id === id && isCard(record));
    if (card) return { groupId, card };
  }
}

/**
 * The same records also hold decisions and pull requests, which must not turn up as cards.
 */
const isCard = ({ kind }: ProjectRecord) => kind === 'goal';

export const cardReferences: ReferenceSource = {
  watch: watchers.add,

  search: (query, { server }) =>
    groupsOf(server?._id).flatMap(({ records }) =>
      records
        .filter((record) => isCard(record) && plainLetters(record.title).includes(query))
        .map(({ id, title }) => ({ kind: 'card', id, label: title })),
    ),

  resolve(id, { server }) {
    const found = find(groupsOf(server?._id), id);
    return found && { label: found.card.title };
  },

  async open(id, { server }) {
    if (!server) return;
    const serverId = server._id;
    // A card that isn't known may just not have arrived, so the board is fetched once more before
    // it is called gone.
    if (!find(groupsOf(serverId), id)) await live.query('projects.board', { serverId }).refetch();
    const found = find(groupsOf(serverId), id);
    if (!found) {
      toast.error('That card isn’t there any more, or you can’t see it.');
      return;
    }
    openProject({ room: serverId, groupId: found.groupId }, (where) => openTicket(where, id));
  },
};
