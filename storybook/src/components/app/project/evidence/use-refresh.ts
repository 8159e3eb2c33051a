/*
 * Keeps the state of a refresh button and the time by which evidence counts as fresh. A press goes
 * through `refresh`, which marks the request as pending, awaits `onRefresh` and stores the outcome
 * only if no other owner, turn or unmount has come in between. The ref `request` decides what is
 * current at once, while the state `held` is what gets rendered. Both carry `owner`, so nothing
 * from one record shows on another.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { PullActivity } from '#backend/records/pull-request.ts';
import {
  FRESH_MS,
  type PullRecord,
  type RefreshPull,
} from '#storybook/src/components/app/project/evidence/judge.ts';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';

const FAILED =
  'Couldn’t confirm the refreshed activity. Try again to reload this project’s current evidence.';

type State = { owner: string; pending: boolean; confirmed?: number; error: string };

/** Asks for newer evidence. An answer counts only while the person still looks at what it is for. */
export function useRefresh(
  record: PullRecord,
  canEdit: boolean,
  onRefresh: RefreshPull | undefined,
) {
  const owner = JSON.stringify([record.id, record.url, canEdit]);
  const section = useRef<HTMLElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  // A ref and not state, because a second press may come before the next render and must already
  // find `pending` set.
  const request = useRef({ owner, turn: 0, pending: false });
  const [held, setHeld] = useState<State>({ owner, pending: false, error: '' });
  // State held for another owner is passed over in this very render, without waiting for an effect
  // to reset it.
  const state = held.owner === owner ? held : { owner, pending: false, error: '' };
  useKeptFocus(button);

  // A new object, not a reset of the old one: a refresh still running keeps the old one in `own`
  // and sees by identity that it is out of date.
  if (request.current.owner !== owner) request.current = { owner, turn: 0, pending: false };
  useEffect(
    () => () => {
      // After unmounting, a running refresh finds another turn and sets no state.
      request.current.turn++;
      request.current.pending = false;
    },
    [],
  );

  async function refresh() {
    const own = request.current;
    const isShown = () =>
      !!section.current?.isConnected && !section.current.closest('[hidden], [inert]');
    if (own.pending || !onRefresh || !isShown()) return;
    own.pending = true;
    const turn = ++own.turn;
    const isLatest = () => request.current === own && own.turn === turn;
    const isCurrent = () => isLatest() && isShown();
    setHeld({ owner, pending: true, error: '' });
    let next: State;
    try {
      const { version } = await onRefresh(record, isCurrent);
      next = { owner, pending: false, confirmed: version, error: '' };
    } catch {
      // `record` is the one from the render in which the button was pressed, so a failure confirms
      // only the version known then.
      next = { owner, pending: false, confirmed: record.version, error: FAILED };
    }
    if (!isLatest()) return;
    own.pending = false;
    // Nobody saw how it went: what is stored speaks for itself.
    setHeld(isCurrent() ? next : { owner, pending: false, error: '' });
    // Waits a frame so that the new state can be rendered first, and takes the focus only if
    // nothing else has it.
    requestAnimationFrame(() => {
      const { activeElement, body } = document;
      if (isCurrent() && (!activeElement || activeElement === body)) {
        button.current?.focus({ preventScroll: true });
      }
    });
  }

  return { ...state, section, button, refresh: () => void refresh() };
}

/** Should the button go while it has the focus, the list of pull requests gets it. */
function useKeptFocus(button: RefObject<HTMLButtonElement | null>) {
  useLayoutEffect(() => {
    // Looked up on mounting, since the button may no longer be in the document when its panel is
    // needed.
    const work = button.current?.closest('[aria-label="Project work"]');
    return () => {
      if (!work || document.activeElement !== button.current || !button.current) return;
      // The cleanup runs before the button is taken out. Only afterwards does it show whether the
      // focus fell to the body or went elsewhere.
      queueMicrotask(() => {
        if (document.activeElement !== document.body || !work.isConnected) return;
        const list = work.querySelector<HTMLElement>('[aria-label="Pull requests"]');
        (list ?? (work as HTMLElement)).focus();
      });
    };
  }, [button]);
}

/** The time that evidence is judged by: once it was too old it stays so, whatever the clock does. */
export function useFreshness(activity: PullActivity | undefined): number {
  const seen = activity?.observation ?? activity?.snapshot;
  const end = (seen?.observedAt ?? 0) + FRESH_MS;
  const isAhead = useDeadline(end);
  const over = useRef(0);
  // Say `end` is 1000 and has passed: a clock set back to 900 still yields 1000. A newer
  // observation with an `end` of 1500 lies beyond `over`, so the plain clock counts again.
  if (!isAhead) over.current = Math.max(over.current, end);
  return over.current >= end ? Math.max(Date.now(), end) : Date.now();
}
