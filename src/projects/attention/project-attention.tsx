/*
 * Lists what waits for the person in their projects and lets them open an item at its source or
 * mark it seen. Both actions go through one runner, which takes a single request at a time and
 * drops its outcome once the item has left the list or the panel has gone. Opening stores the item
 * and the scroll position outside the components, and the next panel of the same person takes them
 * up again. Keys and focus find the rows by their data attributes, so these must agree with the
 * selectors.
 */
import { TriangleAlert } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { AttentionItem, AttentionKind } from '#backend/records/project.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useNetwork } from '#src/lib/live-guard/use-network.ts';
import { openAttention } from '#src/projects/attention/open-attention.ts';
import { type AttentionList, useAttention } from '#src/projects/attention/use-attention.ts';
import { usePlace } from '#src/workspace/place.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { OfflineNote } from '#storybook/src/components/app/frame/offline-note.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { dateTime } from '#storybook/src/lib/format-time.ts';
import { stepFocus } from '#storybook/src/lib/step-focus.ts';

const LABELS: Record<AttentionKind, string> = {
  question: 'Project question',
  approval: 'Bot approval',
  docs: 'Docs watcher failure',
  pr_failure: 'PR check failed',
  pr_comment: 'PR review comment',
};

/**
 * Finds the main button of an item. The keys, the focus after marking and the way back to the list
 * go by it, so the attribute on the button in Entry must stay the same.
 */
const OPEN = '[data-attention-open]';

/**
 * Both fields must agree for an item to be the same. If a subject comes back with another
 * generation, earlier marks and requests don't apply to it.
 */
type Identity = Pick<AttentionItem, 'subject' | 'generation'>;
type Wish = 'open' | 'seen';
type Request = { item: Identity; wish: Wish };

const isSame = (a: Identity, b: Identity) =>
  a.subject === b.subject && a.generation === b.generation;

/** Where somebody left the list: they come back to that item, not to the top. */
let left: (Identity & { personId: string | undefined; scrollTop: number }) | undefined;

export function ProjectAttention({ onClose }: { onClose: () => void }) {
  const personId = usePlace(({ me }) => me?.id);
  // The key builds a new panel when the person changes, so that requests, notices and seen marks
  // of one don't pass to the next.
  return <Panel key={personId} personId={personId} onClose={onClose} />;
}

type PanelProps = { personId: string | undefined; onClose: () => void };

function Panel({ personId, onClose }: PanelProps) {
  const attention = useAttention();
  const { rows, more, loading, failed, loadMore, reload } = attention;
  const online = useNetwork();
  const panel = useRef<HTMLDivElement>(null);
  const { run, request, notice, retry, isSeen } = useRequests(attention, panel);
  useReturn(panel, personId, rows);

  const open = (item: AttentionItem) =>
    run('open', item, async (isCurrent) => {
      // The position is stored in the callback, at the last moment before leaving, so an attempt
      // that fails or lapses earlier stores nothing.
      await openAttention(item, isCurrent, () => {
        const { subject, generation } = item;
        const scrollTop = panel.current?.scrollTop ?? 0;
        left = { subject, generation, personId, scrollTop };
      });
      if (isCurrent()) onClose();
    });
  const markSeen = (item: AttentionItem) =>
    run('seen', item, async () => {
      const { subject, generation } = item;
      await rpc.projects.attentionSeen({ subject, generation });
    });

  // The cases are tried in order: failure without rows, loading without rows, no rows, then the
  // list. Rows that are there therefore stay through a later failure, which only takes away the
  // button for more.
  return (
    <div
      ref={panel}
      className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto overscroll-contain px-3 pt-2.5 pb-3"
    >
      <p className="px-1 text-muted-foreground text-note">
        Open the current source to respond. Mark seen only clears the new indicator. On an item, J
        and K move to the next and the one before.
      </p>
      {!online && (rows.length > 0 || !failed) && <OfflineNote />}
      {failed && !rows.length ? (
        <div role="alert" className="flex flex-1 flex-col">
          <EmptyPanel
            icon={<TriangleAlert />}
            title="Couldn’t load attention"
            description="Current attention is unavailable. Your Inbox tabs are kept."
            action={
              <Button variant="outline" onClick={reload}>
                Try again
              </Button>
            }
          />
        </div>
      ) : !rows.length && loading ? (
        <div role="status" aria-label="Loading attention" className="grid gap-2">
          <span className="sr-only">Loading attention…</span>
          {[1, 2, 3].map((each) => (
            <Skeleton key={each} className="h-20" />
          ))}
        </div>
      ) : !rows.length ? (
        <EmptyPanel
          title="No current attention items"
          description="Unobserved or unavailable activity may not appear here."
        />
      ) : (
        <ul aria-label="Current project attention" onKeyDown={attentionKeys} className="divide-y">
          {rows.map((item) => (
            <Entry
              key={item.subject}
              item={item}
              seen={isSeen(item)}
              wish={request && isSame(request.item, item) ? request.wish : undefined}
              busy={!!request}
              onOpen={() => void open(item)}
              onSeen={() => void markSeen(item)}
            />
          ))}
        </ul>
      )}
      {more && !failed && (
        <Button variant="ghost" size="sm" disabled={loading} onClick={loadMore}>
          {loading ? 'Loading…' : 'Load more attention'}
        </Button>
      )}
      {notice && (
        <p role="status" className="px-1 text-note">
          {notice}{' '}
          {retry && (
            <Button variant="link" size="sm" onClick={reload}>
              Reload attention
            </Button>
          )}
        </p>
      )}
    </div>
  );
}

/** J and K step through the items, E marks the focused one seen. */
function attentionKeys(event: KeyboardEvent<HTMLElement>) {
  // A key that stepFocus has dealt with goes no further.
  if (stepFocus(event, event.currentTarget, OPEN)) return;
  const { key, metaKey, ctrlKey, altKey, target } = event;
  // Compared in lower case, so that E counts with Shift or Caps Lock too, while Ctrl+E and its
  // like are left to the browser.
  if (key.toLowerCase() !== 'e' || metaKey || ctrlKey || altKey) return;
  // E works from an item's open button only, so it does nothing while the focus is on the button
  // beside it.
  if (!(target instanceof HTMLElement) || !target.matches(OPEN)) return;
  event.preventDefault();
  // Goes through the button instead of calling the action, so that an item already seen, whose
  // button is disabled, isn't marked again.
  target.closest('li')?.querySelector<HTMLElement>('[data-attention-seen]')?.click();
}

const FAILED: Record<Wish, string> = {
  open: 'Couldn’t open the current source. Reload attention and try again.',
  seen: 'Couldn’t confirm Mark seen. Reload attention and try again.',
};

/**
 * With retry set, the notice offers to reload the list; that doesn't repeat the request that
 * failed.
 */
type Notice = { notice?: string; retry?: boolean };

/** One at a time, and only for as long as the list still says the same of the item. */
function useRequests(
  { rows, failed }: AttentionList,
  panel: React.RefObject<HTMLDivElement | null>,
) {
  const [request, setRequest] = useState<Request>();
  const [told, setTold] = useState<Notice>({});
  // Marks that the backend has accepted. They are kept here because the rows may still say unseen
  // after the call.
  const [seen, setSeen] = useState<readonly Identity[]>([]);
  // A ref besides the state, because it changes at once: a second click before the next render
  // would still find the old state.
  const running = useRef<Request | undefined>(undefined);
  // Renewed at each render, so that a request under way checks the present rows and not those it
  // began with.
  const list = useRef({ rows, failed });
  list.current = { rows, failed };

  // Runs the action unless another is running. A failure is caught and becomes a notice, so the
  // buttons can leave the promise unawaited.
  async function run(
    wish: Wish,
    item: AttentionItem,
    act: (isCurrent: () => boolean) => Promise<void>,
  ) {
    if (running.current) return;
    const mine = { item, wish };
    // Holds while this very request is running, the panel is on the page and not in an inert part,
    // and the list hasn't failed and still has the item. If a refresh drops the item during the
    // call, for example, neither success nor failure is told.
    const isCurrent = () =>
      running.current === mine &&
      !!panel.current?.isConnected &&
      !panel.current.closest('[inert]') &&
      !list.current.failed &&
      list.current.rows.some((row) => isSame(row, item));
    // Must be set before the action starts, as isCurrent is false until then.
    running.current = mine;
    setRequest(mine);
    setTold({});
    try {
      await act(isCurrent);
      if (wish === 'seen' && isCurrent()) {
        setSeen((held) => [...held, item]);
        setTold({ notice: 'Marked seen. The unresolved item stays here.' });
        // The subject becomes part of a selector, so quotes and other special characters in it
        // have to be escaped.
        const row = panel.current?.querySelector(`[data-subject="${CSS.escape(item.subject)}"]`);
        // Focus that has fallen to the body or is still in the row goes to the item's open button,
        // from where the keys work on. If the person has moved it elsewhere, it stays there.
        const { activeElement } = document;
        // Its own button can't be pressed any more.
        if (activeElement === document.body || row?.contains(activeElement)) {
          row?.querySelector<HTMLElement>(OPEN)?.focus();
        }
      }
    } catch {
      if (isCurrent()) setTold({ notice: FAILED[wish], retry: true });
    }
    if (running.current !== mine) return;
    // Cleared after success, failure and lapse alike; if it stayed, run would turn away each later
    // request.
    running.current = undefined;
    setRequest(undefined);
  }

  return {
    run,
    request,
    ...told,
    isSeen: (item: AttentionItem) => item.seen || seen.some((other) => isSame(other, item)),
  };
}

/**
 * Leads back to the item that was opened from the list, once the rows hold it again.
 */
function useReturn(
  panel: React.RefObject<HTMLDivElement | null>,
  personId: string | undefined,
  rows: readonly AttentionItem[],
) {
  // False while the rows are still loading, so the effect waits for them. If the item is missing
  // or was left by somebody else, nothing is restored and what was stored stays.
  const isThere =
    !!left && left.personId === personId && rows.some((row) => left && isSame(row, left));
  useEffect(() => {
    const element = panel.current;
    if (!isThere || !left || !element) return;
    const { subject, scrollTop } = left;
    // Used up here, so that later changes of the list don't pull the focus back again.
    left = undefined;
    const frame = requestAnimationFrame(() => {
      // The scroll position is set first and the focus told not to scroll, or focusing could move
      // the list away from where it was.
      element.scrollTop = scrollTop;
      element
        .querySelector<HTMLElement>(`[data-subject="${CSS.escape(subject)}"] ${OPEN}`)
        ?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [isThere, panel]);
}

type EntryProps = {
  item: AttentionItem;
  /**
   * True if the list says so or if it was marked here.
   */
  seen: boolean;
  /** What is being done with it. */
  wish: Wish | undefined;
  /**
   * True while a request runs for any item of the list, not just for this one.
   */
  busy: boolean;
  onOpen: () => void;
  onSeen: () => void;
};

/**
 * While a request runs, both buttons are marked with aria-disabled, which keeps them focusable,
 * and run turns further requests away. Only the button of an item already seen is really disabled.
 */
function Entry({ item, seen, wish, busy, onOpen, onSeen }: EntryProps) {
  const { subject, kind, project, reason, at } = item;
  // Goes into the names of the buttons in lower case: 'question' gives 'Open project question
  // context'.
  const label = LABELS[kind];
  return (
    // It may quote from anywhere, also from where no bot may read.
    <li
      data-subject={subject}
      data-agent-hidden=""
      className="grid grid-cols-1 gap-0.5 px-1 py-2.5"
    >
      <p className="flex items-center gap-2 font-medium">
        {!seen && <UnreadDot label="New attention" />}
        {label}
      </p>
      <p dir="auto" className="wrap-anywhere text-note">
        {project} · {reason}
      </p>
      <p className="text-caption text-muted-foreground">
        {dateTime(at)}
        {seen && ' · Seen'}
      </p>
      <div className="mt-1 flex gap-1.5">
        <Button
          data-attention-open=""
          variant="outline"
          size="sm"
          aria-label={`Open ${label.toLowerCase()} context`}
          aria-keyshortcuts="J K"
          aria-disabled={busy || undefined}
          onClick={onOpen}
        >
          {wish === 'open' ? 'Opening…' : 'Open context'}
        </Button>
        <Button
          data-attention-seen=""
          variant="ghost"
          size="sm"
          aria-label={`Mark ${label.toLowerCase()} seen`}
          aria-keyshortcuts="E"
          title="Mark seen (E)"
          aria-disabled={busy || undefined}
          disabled={seen}
          onClick={onSeen}
        >
          {wish === 'seen' ? 'Marking…' : seen ? 'Seen' : 'Mark seen'}
        </Button>
      </div>
    </li>
  );
}
