import type { ServerRow } from '#backend/local/storage/rows.ts';
import type { SeatCounts } from '#backend/records/server.ts';

const CHAT_ONLY_A_SEAT = 5;

/** How many the next bill is for: nobody pays on for seats that were taken back. */
export const billedSeats = ({ members }: Pick<ServerRow, 'members'>): number =>
  Math.max(1, members.filter(({ seat }) => seat).length);

export function countSeats({ members, seats_paid: paid = 0 }: ServerRow): SeatCounts {
  const held = members.filter(({ seat }) => seat).length;
  return { held, paid, chatOnly: members.length - held, chatOnlyCap: CHAT_ONLY_A_SEAT * paid };
}
