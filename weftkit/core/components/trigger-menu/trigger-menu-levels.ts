/**
 * Follows a person through a trigger: first through its items, then through the arguments of the one
 * they chose. A level is where they are; there's none while nothing is offered.
 */
import {
  type DismissedRange,
  findTriggerMatch,
  isValidQuery,
  lookBehind,
  mapDismissed,
} from '#weftkit/core/components/trigger-menu/trigger-match.ts';
import type {
  TriggerArgument,
  TriggerArguments,
  TriggerItem,
  TriggerMatch,
  TriggerRule,
} from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import type { EditorAdapter, EditorChange } from '#weftkit/core/foundation/text/editor-adapter.ts';

export type TriggerLevel = {
  /** The index of the rule. */
  readonly rule: number;
  readonly match: TriggerMatch;
  readonly queryStart: number;
  /** Where each argument that was begun starts. */
  readonly starts: readonly number[];
  readonly values: TriggerArguments;
  /** The chosen item, while its arguments are written. */
  readonly item?: TriggerItem | undefined;
  /** Goes on after an item, without a trigger of its own. */
  readonly continued?: boolean | undefined;
};

export type TriggerLevels = ReturnType<typeof createTriggerLevels>;

type Ending = { readonly dismiss?: boolean };

/** The argument that is being written. */
export const argumentOf = ({ item, starts }: TriggerLevel): TriggerArgument | undefined =>
  item?.arguments?.[starts.length - 1];

export function createTriggerLevels({
  editor,
  rules,
  isWriting,
  apply,
  close,
}: {
  editor(): EditorAdapter | undefined;
  rules(): readonly TriggerRule[];
  /** Whether an edit comes from the menu itself. */
  isWriting(): boolean;
  /** Hears of every level that is entered, with the query and why. */
  apply(
    level: TriggerLevel,
    query: string,
    reason: string,
    openReason: string,
    event?: Event,
  ): void;
  close(reason: string, event?: Event): void;
}) {
  let level: TriggerLevel | undefined;
  let dismissed: readonly DismissedRange[] = [];

  const caret = () => {
    const selection = editor()?.selection();
    return selection && selection.start === selection.end ? selection.end : undefined;
  };

  /** The text between an offset and the caret. */
  function textFrom(start: number) {
    const end = caret();
    if (end === undefined || end < start) return undefined;
    const before = editor()?.textBefore(end - start);
    return before?.offset === start ? before.text : undefined;
  }

  function matchAtCaret() {
    const known = rules();
    if (!known.length || caret() === undefined) return undefined;
    const before = editor()?.textBefore(lookBehind(known));
    return before && findTriggerMatch(before.text, before.offset, known);
  }

  function enter(
    next: TriggerLevel,
    query: string,
    reason: string,
    event?: Event,
    openReason = reason,
  ) {
    level = next;
    apply(next, query, reason, openReason, event);
  }

  function enterMatch(
    { rule, match }: NonNullable<ReturnType<typeof matchAtCaret>>,
    event?: Event,
    openReason = 'input-change',
  ) {
    const queryStart = match.start + match.trigger.length;
    // What stood there already is no news, unless a script asks.
    const reason = openReason === 'shortcut' ? 'input-change' : openReason;
    const first = { rule, match, queryStart, starts: [], values: {} };
    enter(first, match.query, reason, event, openReason);
  }

  function end(reason: string, event?: Event, { dismiss = false }: Ending = {}) {
    if (!level) return;
    const { match, continued } = level;
    if (dismiss && !continued) {
      const { trigger, start } = match;
      dismissed = [...dismissed, { trigger, start, end: Math.max(caret() ?? 0, match.end) }];
    }
    level = undefined;
    close(reason, event);
  }

  /** Back to the argument before, or to the items. */
  function stepBack({ starts, values, item, continued, ...rest }: TriggerLevel) {
    const [, ...earlier] = starts.toReversed();
    const previous = earlier[0];
    if (!continued && previous !== undefined) {
      const names = item?.arguments?.slice(0, earlier.length - 1).map(({ name }) => name) ?? [];
      const kept = Object.entries(values).filter(([name]) => names.includes(name));
      const next = {
        ...rest,
        item,
        starts: earlier.toReversed(),
        values: Object.fromEntries(kept),
        queryStart: previous,
      };
      enter(next, textFrom(previous) ?? '', 'input-change');
      return;
    }
    const found = continued ? undefined : matchAtCaret();
    level = undefined;
    if (found) enterMatch(found);
    else close('input-change');
  }

  /** Keeps up with what is written behind an item. */
  function follow(current: TriggerLevel, user: boolean) {
    const at = caret();
    if (at !== undefined && at < current.queryStart && user) {
      stepBack(current);
      return;
    }
    const query = textFrom(current.queryStart);
    const rule = rules()[current.rule];
    if (
      at === undefined ||
      query === undefined ||
      query.includes('\n') ||
      (current.continued && rule && !isValidQuery(query, rule))
    ) {
      end('input-change');
      return;
    }
    enter({ ...current, match: { ...current.match, end: at } }, query, 'input-change');
  }

  function onInput({ range, inserted, user }: Extract<EditorChange, { type: 'input' }>) {
    dismissed = dismissed
      .map((known) => mapDismissed(known, range, inserted.length))
      .filter((known) => known !== undefined);
    if (isWriting() || editor()?.composing()) return;
    if (level?.item || level?.continued) {
      follow(level, user);
      return;
    }
    const found = matchAtCaret();
    const isSame = (known: { readonly start: number; readonly trigger: string } | undefined) =>
      known?.start === found?.match.start && known?.trigger === found?.match.trigger;
    const touches =
      found &&
      user &&
      range.start <= found.match.end &&
      range.start + inserted.length >= found.match.start;
    if (!found || dismissed.some(isSame) || !(touches || isSame(level?.match))) {
      end('input-change');
      return;
    }
    enterMatch(found);
  }

  function onSelection() {
    if (!level || isWriting()) return;
    const at = caret();
    const isGone =
      at === undefined ||
      at < level.queryStart ||
      (!level.item && !level.continued && matchAtCaret()?.match.start !== level.match.start);
    if (isGone) end('caret-move');
  }

  return {
    current: () => level,
    caret,
    textFrom,
    matchAtCaret,
    enter,
    end,

    /** Offers again what stands at the caret, also what was dismissed. Tells whether there is anything. */
    reopen(reason: string, event?: Event) {
      const found = matchAtCaret();
      if (!found) return false;
      dismissed = dismissed.filter(({ start }) => start !== found.match.start);
      enterMatch(found, event, reason);
      return true;
    },

    onEditorChange(change: EditorChange) {
      if (change.type === 'input') onInput(change);
      else if (change.type === 'selection') onSelection();
    },
  };
}
