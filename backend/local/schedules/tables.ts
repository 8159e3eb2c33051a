import { Table } from '#backend/local/storage/table.ts';

export type ScheduledRow = {
  id: string;
  group_id: string;
  bot_id: string;
  by_id: string;
  text: string;
  /** As it was chosen, such as "2026-03-09T09:30", in that zone. */
  local: string;
  time_zone: string;
  daily: boolean;
  /** The next occurrence. */
  due_at: number;
  /** Clocks change at that very time. */
  unclear?: boolean;
  /** Whoever asks for it again by this key means the same. */
  key: string;
  /** How the project was when it was made. */
  epoch: number;
  at: number;
  state: 'pending' | 'dispatched' | 'invalidated';
  reason?: string;
  last?: { at: number; reply_id?: string; skipped?: string };
};

export const scheduleTables = () => ({ schedules: new Table<ScheduledRow>() });
