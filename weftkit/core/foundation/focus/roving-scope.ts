/**
 * How components join the tab stop of another one that they stand in, such as toggles in a toolbar.
 */
import type { Orientation } from '#weftkit/core/foundation/focus/collection.ts';
import type { RovingFocus, RovingMember } from '#weftkit/core/foundation/focus/roving-focus.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { select } from '#weftkit/core/foundation/kernel/selectors.ts';
import { type PrimitiveStore, subscribeSkipping } from '#weftkit/core/foundation/kernel/store.ts';

/** What a member answers for itself, whenever it's asked. */
export type MemberProps = {
  disabled(): boolean;
  /** Whether it takes the focus; true where it's missing. */
  focusable?(): boolean;
  /** Whether it takes the tab stop before others. */
  preferred?(): boolean;
};

type ScopeMember = RovingMember<MemberProps>;

/** What the owner of the tab stop offers to members that bind themselves. */
export interface RovingScope {
  /** Gives the way out. */
  bind(element: HTMLElement, member: ScopeMember): () => void;
  /** Whether Tab reaches the member; also before it's bound. */
  claim(member: ScopeMember): boolean;
  /** Has the tab stop placed anew, once for all who ask in this turn. */
  queueCheck(): void;
  keydown(event: KeyboardEvent, element: HTMLElement): void;
  stop(): string | null;
  /** Hears the changes of the owner that concern the member with this key. */
  follow(key: string, listener: () => void): () => void;
  orientation(): Orientation;
  disabled(): boolean;
}

export const memberDisabled = ({ props }: ScopeMember) => props.disabled();

export const memberFocusable = ({ props }: ScopeMember) => props.focusable?.() !== false;

const STOP = { stop: true };

/** Hears every change but those of a stop that is neither taken from the key nor given to it. */
export function followStop(
  store: PrimitiveStore<{ stop: string | null }>,
  key: string,
  listener: () => void,
) {
  const leaves = [
    subscribeSkipping(store, STOP, listener),
    select(store, 'stop', key, listener),
    select(store, 'stop', null, listener),
  ];
  return joinReleases(leaves);
}

/** The scope that a component makes of its own roving focus. */
export function createScope<State extends { stop: string | null }>(
  store: PrimitiveStore<State>,
  roving: RovingFocus<State, MemberProps>,
  own: Pick<RovingScope, 'keydown' | 'orientation' | 'disabled'>,
): RovingScope {
  return {
    ...own,
    bind: roving.bind,
    claim: (member) => roving.tabIndex(store.get(), member) === '0',
    queueCheck: onceAfterBind(roving.check),
    stop: () => store.get().stop,
    follow: (key, listener) => followStop(store, key, listener),
  };
}
