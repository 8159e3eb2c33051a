import type { MessageRow } from '#backend/local/storage/rows.ts';
import { Table } from '#backend/local/storage/table.ts';
import { isWorking } from '#backend/records/bot-reply.ts';
import { createSignal } from '#common/signal.ts';

/** Whether a bot is still writing it. */
export const isUnfinished = (row: MessageRow): boolean => row.kind === 'bot' && isWorking(row.data);

/** When it could first be read as a whole. */
export const saidAt = (row: MessageRow): number =>
  (row.kind === 'bot' && row.data.ended) || row.created_at;

/** Messages, also by channel and by their sender's key. */
export class MessageTable extends Table<MessageRow> {
  #channels = new Map<string, MessageRow[]>();
  #keys = new Map<string, string>();
  /** The ids of those that a bot is still writing. */
  readonly unfinished = new Set<string>();
  /** By channel, the one that a bot was the last to finish since the backend began. */
  readonly finished = new Map<string, string>();
  /** Every change, also when one is taken back: for what is worked out from messages and kept. */
  readonly changes = createSignal<{
    before: MessageRow | undefined;
    row: MessageRow | undefined;
  }>();

  override set(id: string, row: MessageRow) {
    const before = this.get(id);
    const channel = this.#channels.get(row.channel_id) ?? [];
    this.#channels.set(row.channel_id, channel);
    if (before) {
      channel[channel.lastIndexOf(before)] = row;
    } else {
      // Nearly always the newest.
      const older = channel.findLastIndex((other) => other.created_at <= row.created_at);
      channel.splice(older + 1, 0, row);
    }
    if (row.client_key) this.#keys.set(`${row.author_id}/${row.client_key}`, id);
    if (isUnfinished(row)) this.unfinished.add(id);
    else if (this.unfinished.delete(id)) this.finished.set(row.channel_id, id);
    super.set(id, row);
    this.changes.emit({ before, row });
    return this;
  }

  override delete(id: string) {
    const row = this.get(id);
    this.unfinished.delete(id);
    const channel = row && this.#channels.get(row.channel_id);
    if (channel) channel.splice(channel.lastIndexOf(row), 1);
    // What couldn't be saved is sent again under the same key.
    if (row?.client_key) this.#keys.delete(`${row.author_id}/${row.client_key}`);
    const was = super.delete(id);
    this.changes.emit({ before: row, row: undefined });
    return was;
  }

  /** Oldest first, removed ones included. */
  in(channelId: string): readonly MessageRow[] {
    return this.#channels.get(channelId) ?? [];
  }

  sentWith(authorId: string, key: string): string | undefined {
    return this.#keys.get(`${authorId}/${key}`);
  }
}
