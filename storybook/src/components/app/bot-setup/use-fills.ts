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

type Change = { field: DraftField; ref: string; before: string; after: string };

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

/** All of a text that was typed only so far when somebody wrote into it: at its end, or within. */
function completed(now: string, typed: string, text: string): string {
  if (now.startsWith(typed)) return text + now.slice(typed.length);
  let same = 0;
  while (now[same] === typed[same]) same++;
  // Whoever has begun anew wants nothing of it.
  return now.endsWith(typed.slice(same)) ? now + text.slice(typed.length) : now;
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
  /** What Setup's last change was in each field that it changed. */
  const [undoable, setUndoable] = useState<readonly Change[]>([]);
  const history = useRef<PageHistory>(undefined);
  const taken = useRef(new Set<string>());
  const queue = useRef(Promise.resolve());
  const current = useRef(fields);
  current.current = fields;

  async function play({ steps, live }: DraftFill) {
    const watched = live && !reduced;
    const changes: Change[] = [];
    const start = history.current?.position() ?? 0;
    for (const { ref, action, args = [] } of steps) {
      if (action !== 'setValue' || !args.length) continue;
      const text = `${args[0] ?? ''}`;
      const control = await find(screen, ref);
      if (!control) continue;
      const field = control.element.closest<HTMLElement>('[data-field]')?.dataset
        .field as DraftField;
      // Nobody needs to see typed again what stands there.
      const before = current.current.valueOf(field);
      if (before === text || current.current.isHeld(field)) continue;
      const set = (value: string) =>
        act({ steps: [{ ref: control.ref, action: 'setValue', args: [value] }] });
      if (watched) setFilling(control.label);
      let typed = '';
      for (const frame of watched ? typing(text) : [text]) {
        if (!control.element.isConnected) break;
        const now = current.current.valueOf(field);
        if (current.current.isHeld(field)) {
          // Whoever went on writing there has the whole sentence before them.
          await set(completed(now, typed, text));
          break;
        }
        // Whoever is about to write there isn't made to wait for it.
        typed = control.element.contains(document.activeElement) ? text : frame;
        await set(typed);
        if (typed === text) break;
        if (watched) await pause(FRAME_MS);
      }
      const after = current.current.valueOf(field);
      // What somebody has written into isn't Setup's alone to take back.
      if (after !== before && !current.current.isHeld(field)) {
        changes.push({ field, ref: control.ref, before, after });
      }
      if (watched) await pause(FIELD_MS);
    }
    setFilling(undefined);
    setUndoable(watched && start > 0 ? changes : []);
    if (!watched) history.current?.clear();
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
    canUndo: undoable.length > 0,
    forgetUndo: () => setUndoable([]),
    /** Takes back what Setup wrote, and nobody has changed since. Answers with those fields. */
    async undo(): Promise<DraftField[]> {
      setUndoable([]);
      const untouched = undoable.filter(({ field, after }) => fields.valueOf(field) === after);
      for (const { ref, before } of untouched) {
        await act({ steps: [{ ref, action: 'setValue', args: [before] }] });
      }
      return untouched.map(({ field }) => field);
    },
  };
}
