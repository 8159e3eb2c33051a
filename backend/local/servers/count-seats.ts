import type { ServerRow } from '#backend/local/storage/rows.ts';
import type { SeatCounts } from '#backend/records/server.ts';

const CHAT_ONLY_A_SEAT = 5;

export function countSeats({ members, seats_paid: paid = 0 }: ServerRow): SeatCounts {
  const held = members.filter(({ seat }) => seat).length;
  return { held, paid, chatOnly: members.length - held, chatOnlyCap: CHAT_ONLY_A_SEAT * paid };
}
