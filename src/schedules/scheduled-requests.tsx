/** The requests of a group, and the one that is being written. Loaded with the first dialog. */
import { useRef, useState, useSyncExternalStore } from 'react';
import type { ScheduleRow } from '#backend/records/schedule.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { LoadingSchedules } from '#src/schedules/loading-schedules.tsx';
import { NotLoaded } from '#src/schedules/not-loaded.tsx';
import { openScheduledReply } from '#src/schedules/open-scheduled-reply.ts';
import {
  changeDraft,
  draftOf,
  endDraft,
  keyOfDraft,
  watchDrafts,
} from '#src/schedules/schedule-drafts.ts';
import { ScheduleForm } from '#storybook/src/components/app/group-schedules/schedule-form.tsx';
import { ScheduleHistory } from '#storybook/src/components/app/group-schedules/schedule-history.tsx';

type ScheduledRequestsProps = { groupId: string; onClose: () => void };
/**
 * What the last action came to. An empty object shows nothing, as after a reply was opened.
 */
type Said = { notice?: string; error?: string };

export function ScheduledRequests({ groupId, onClose }: ScheduledRequestsProps) {
  const schedules = useQuery('groups.schedules', { groupId });
  const retry = useRetry(schedules);
  // `draftOf` hands out the stored object itself, so the snapshot stays identical until a change
  // replaces it. Building a new object here would make React render without end.
  const draft = useSyncExternalStore(watchDrafts, () => draftOf(groupId));
  const [busy, setBusy] = useState(false);
  const [said, setSaid] = useState<Said>({});
  const form = useRef<HTMLDivElement>(null);
  const opening = useRef(0);
  const { data } = schedules;

  /** One thing at a time; what it answers is said below the form. */
  async function run(work: () => Promise<Said>, failed: string) {
    if (busy) return;
    setBusy(true);
    setSaid({});
    // A failure becomes a value here, so the lines that end the busy state run either way. An
    // error with an empty message falls back to `failed`.
    const result = await saying(work(), failed).catch(({ message }: Error) => ({
      error: message || failed,
    }));
    setBusy(false);
    setSaid(result);
  }

  const schedule = (epoch: number) =>
    run(async () => {
      // `daily` is taken out so that it can be sent only when true; a one-off request goes without
      // the field.
      const { daily, ...request } = draft;
      // `keyOfDraft` returns the same key as long as the draft is unchanged, so trying again after
      // a lost answer repeats the same request. Any edit leads to a new key.
      await rpc.groups.schedule({
        ...request,
        groupId,
        expectedEpoch: epoch,
        requestKey: keyOfDraft(groupId),
        ...(daily && { daily }),
      });
      // Reached only once the call has succeeded; after a failure the draft and its key stay for
      // the next try. This empties the text and forgets the key, but keeps bot, time and zone.
      endDraft(groupId);
      return { notice: 'Request saved. Its current status is shown below.' };
    }, 'Couldn’t confirm the request. Review pending requests before retrying.');

  const cancel = ({ id }: ScheduleRow) =>
    run(async () => {
      const answer = await rpc.groups.cancelScheduled({ groupId, id });
      // A request that can no longer be canceled is no failure: it gets a notice, not an error.
      const notice =
        answer === 'canceled'
          ? 'Scheduled request canceled.'
          : 'This request already left the pending state; its current status is shown below.';
      return { notice };
    }, 'Couldn’t confirm cancellation; retry from the current status.');

  function open({ id, outcome }: ScheduleRow) {
    const { replyId, occurrenceAt } = outcome ?? {};
    // The time is compared with undefined because 0 would be a valid number, while an empty reply
    // id counts as none.
    if (!replyId || occurrenceAt === undefined) return;
    // A later click raises the counter, which makes the earlier `isCurrent` answer false.
    const turn = ++opening.current;
    // Taken now, since React sets the ref to null on unmount and the check below must still ask
    // about this element.
    const element = form.current;
    // False as soon as another reply was asked for, the list left the page, or something around it
    // is inert, hidden or playing its closing animation. The answer is then dropped silently.
    const isCurrent = () =>
      turn === opening.current &&
      !!element?.isConnected &&
      !element.closest('[inert], [hidden], [data-ending-style]');
    void run(async () => {
      const source = { groupId, id, replyId, occurrenceAt };
      // `onClose` runs just before the navigation, so a reply that can't be opened leaves the
      // dialog there to show the error.
      await openScheduledReply(source, isCurrent, onClose);
      return {};
    }, 'Couldn’t open the current reply. Try again from its current status.');
  }

  if (!data) {
    if (retry.failed) return <NotLoaded retrying={retry.retrying} onRetry={retry.onRetry} />;
    return <LoadingSchedules />;
  }
  // `epoch` goes back with a new request as `expectedEpoch`, which ties the request to the state
  // of the group shown here.
  const { canCreate, paused, epoch, bots, rows } = data;
  return (
    <div ref={form} className="flex min-w-0 flex-col gap-5">
      {canCreate ? (
        <ScheduleForm
          bots={bots}
          draft={draft}
          busy={busy}
          onChange={(change) => changeDraft(groupId, change)}
          onSubmit={() => void schedule(epoch)}
          onNew={() => {
            endDraft(groupId);
            setSaid({});
          }}
        />
      ) : (
        <p className="text-muted-foreground">
          {paused
            ? 'Group bot work is paused. Existing requests can still be canceled.'
            : 'A current server owner or admin can schedule requests.'}
        </p>
      )}
      {said.error && (
        <p role="alert" className="wrap-anywhere text-destructive text-note">
          {said.error}
        </p>
      )}
      {said.notice && (
        <p role="status" className="text-note">
          {said.notice}
        </p>
      )}
      <ScheduleHistory rows={rows} busy={busy} onOpen={open} onCancel={(row) => void cancel(row)} />
    </div>
  );
}
