/**
 * A room's private panel with a catch-up or a brief: only the person sees it, and it goes as soon as
 * the room moves on.
 */
import type { CatchUpAnswer, CatchUpSource } from '#backend/records/catch-up.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Answer } from '#realtime/procedure-types.ts';

export type CatchUp = {
  /** The request it belongs to, known by identity. */
  lease: object;
  /** Markdown; null while the channel is being read. */
  text: string | null;
  bullets: CatchUpAnswer['bullets'];
};

type FoundSource = NonNullable<Answer<'catchup.source'>>;

type CatchUpOptions = {
  findSource: (source: CatchUpSource) => Promise<FoundSource | null>;
  sourceMissing: () => void;
};

export function createCatchUps({ findSource, sourceMissing }: CatchUpOptions) {
  const watchers = createWatchers();
  let scope: string | undefined;
  let lease = {};
  let panel: CatchUp | undefined;
  let opens = 0;

  function show(next: CatchUp | undefined) {
    if (next === panel) return;
    panel = next;
    watchers.notify();
  }

  /** Voids the panel and whatever is still being asked for it. */
  function dismiss() {
    lease = {};
    show(undefined);
  }

  return {
    subscribe: watchers.add,

    /** The panel, for those who are still where it was asked for. */
    snapshot: (where: string) => (where === scope ? panel : undefined),

    /** The room shows another channel, or the same one to another person. */
    enter(where: string): Release {
      scope = where;
      return dismiss;
    },

    dismiss,

    /** Shows what `read` answers. An answer or a failure that nobody waits for any more is dropped. */
    async ask(read: () => Promise<CatchUpAnswer>) {
      const mine = {};
      lease = mine;
      show({ lease: mine, text: null, bullets: [] });
      try {
        const answer = await read();
        if (lease === mine) show({ ...answer, lease: mine });
      } catch (error) {
        if (lease !== mine) return;
        show(undefined);
        throw error;
      }
    },

    /** Leads to a message that the panel cites, unless another one is opened meanwhile. */
    async openSource(source: CatchUpSource, open: (found: FoundSource) => void) {
      if (!panel?.bullets.some(({ sources }) => sources.includes(source))) return;
      const mine = lease;
      const turn = ++opens;
      const found = await findSource(source).catch(() => null);
      if (lease !== mine || turn !== opens) return;
      if (found) open(found);
      else sourceMissing();
    },
  };
}
