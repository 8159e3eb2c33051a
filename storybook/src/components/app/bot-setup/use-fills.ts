/** Plays what Setup does to the draft into its fields, one thing after the other. */
import { useEffect, useRef, useState } from 'react';
import {
  type DraftField,
  type DraftFill,
  typing,
} from '#storybook/src/components/app/bot-setup/draft-values.ts';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import type { Agent } from '#weftkit/core/page/agent/agent-types.ts';
import { createHistory } from '#weftkit/core/page/history/history.ts';
import type { PageHistory } from '#weftkit/core/page/history/history-types.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';

const FRAME_MS = 28;
const FIELD_MS = 120;

/** The drafts on the page: fields of the same name elsewhere are none of Setup's business. */
const drafts = new Set<Element>();

function inDraft(ref: string): HTMLElement | undefined {
  const element = elementOf(ref);
  return element && [...drafts].some((draft) => draft.contains(element)) ? element : undefined;
}

type Found = { ref: string; element: HTMLElement; label?: string };

async function find(screen: Agent, ref: string): Promise<Found | undefined> {
  const named = inDraft(ref);
  if (named) return { ref, element: named };
  const wanted = ref.trim().toLowerCase();
  const found = await screen.query({ text: ref });
  if (!Array.isArray(found)) return;
  for (const component of found) {
    const element = component.label?.toLowerCase() === wanted && inDraft(component.ref);
    if (element) return { ref: component.ref, element, label: component.label ?? '' };
  }
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

type FillOptions = {
  /** What operates the fields, as a bot would. */
  screen: Agent;
  act: Agent['act'];
  fills: readonly DraftFill[];
  /** What the person wrote, and still has to be saved, stays. */
  isHeld: (field: DraftField) => boolean;
  valueOf: (field: DraftField) => string;
};

export function useFills({ screen, act, fills, ...fields }: FillOptions) {
  const reduced = useReducedMotion();
  const [filling, setFilling] = useState<string>();
  const [undoTo, setUndoTo] = useState(0);
  const history = useRef<PageHistory>(undefined);
  const taken = useRef(new Set<string>());
  const queue = useRef(Promise.resolve());
  const current = useRef(fields);
  current.current = fields;

  async function play({ steps, live }: DraftFill) {
    const watched = live && !reduced;
    const start = history.current?.position() ?? 0;
    for (const { ref, action, args = [] } of steps) {
      if (action !== 'setValue' || !args.length) continue;
      const text = `${args[0] ?? ''}`;
      const control = await find(screen, ref);
      if (!control) continue;
      const field = control.element.closest<HTMLElement>('[data-field]')?.dataset
        .field as DraftField;
      // Nobody needs to see typed again what stands there.
      if (current.current.valueOf(field) === text) continue;
      const set = (value: string) =>
        act({ steps: [{ ref: control.ref, action: 'setValue', args: [value] }] });
      if (watched) setFilling(control.label);
      for (const frame of watched ? typing(text) : [text]) {
        if (!control.element.isConnected || current.current.isHeld(field)) break;
        await set(frame);
        if (watched) await pause(FRAME_MS);
      }
      if (watched) await pause(FIELD_MS);
    }
    setFilling(undefined);
    if (watched) setUndoTo(start);
    else history.current?.clear();
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: only new fills are played
  useEffect(() => {
    const fresh = fills.filter(({ id }) => !taken.current.has(id));
    for (const { id } of fresh) taken.current.add(id);
    for (const fill of fresh) queue.current = queue.current.then(() => play(fill));
  }, [fills, reduced]);

  const [attach] = useState(() => (draft: HTMLElement | null) => {
    if (!draft) return;
    drafts.add(draft);
    const own = createHistory(screen, { within: draft, keys: ['value'] });
    history.current = own;
    return () => {
      drafts.delete(draft);
      own.destroy();
      history.current = undefined;
    };
  });

  return {
    attach,
    /** The label of the field that is being typed. */
    filling,
    /** Whether Setup's last change can be taken back. */
    canUndo: undoTo > 0,
    forgetUndo: () => setUndoTo(0),
    async undo() {
      await history.current?.seek(undoTo);
      setUndoTo(0);
    },
  };
}
