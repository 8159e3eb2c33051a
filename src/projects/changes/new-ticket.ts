import type { ProjectRecord } from '#backend/records/project.ts';
import { ticketSlug } from '#common/ticket-slug.ts';
import { RpcError } from '#realtime/rpc.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { noAnswer } from '#src/lib/backend/failures.ts';
import type { TicketSave } from '#src/projects/changes/ticket-changes.ts';

type NewTicket = Pick<TicketSave, 'groupId' | 'title' | 'detail' | 'status'> & {
  /** The chat message that it is made from. */
  messageId?: string;
};

type Sources = {
  save(input: TicketSave & Pick<NewTicket, 'messageId'>): Promise<ProjectRecord>;
  /** Those of a project as the backend has them now. */
  readRecords(groupId: string): Promise<ProjectRecord[]>;
  me(): string | undefined;
};

/**
 * Makes tickets under keys of their own.
 *
 * Whoever tries again after an answer got lost may have made the ticket the first time: it is the one
 * that wasn't there before that try, and says the same.
 */
export function createNewTicket({ save, readRecords, me }: Sources) {
  /** What there was before the first try, by what was wanted. */
  const lost = new Map<string, ReadonlySet<string>>();

  return async function makeTicket(wanted: NewTicket): Promise<ProjectRecord> {
    const { groupId, status, messageId } = wanted;
    const [title, detail] = [wanted.title.trim(), wanted.detail.trim()];
    const wish = stableKey([me(), groupId, title, detail, status, messageId]) ?? '';
    let records = await readRecords(groupId);
    const before = lost.get(wish) ?? new Set(records.map(({ id }) => id));
    const isWanted = (record: ProjectRecord) =>
      !before.has(record.id) &&
      record.by === me() &&
      record.title === title &&
      record.detail === detail;

    for (let retried = false; ; ) {
      const made = lost.has(wish) ? records.find(isWanted) : undefined;
      try {
        const recordKey = ticketSlug(
          title,
          records.map(({ key }) => key),
        );
        const ticket =
          made ??
          (await save({
            ...{ groupId, recordKey, title, detail, status, version: 0 },
            ...(messageId && { messageId }),
          }));
        lost.delete(wish);
        return ticket;
      } catch (failure) {
        const isTaken = failure instanceof RpcError && failure.code === 'KEY_TAKEN';
        if (noAnswer(failure)) lost.set(wish, before);
        if (!isTaken && (!noAnswer(failure) || retried)) throw failure;
        retried ||= !isTaken;
        records = await readRecords(groupId);
      }
    }
  };
}
