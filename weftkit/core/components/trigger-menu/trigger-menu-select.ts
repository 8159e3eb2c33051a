/** Writes what was chosen into the text, as text or as a token. */
import {
  argumentOf,
  type TriggerLevel,
  type TriggerLevels,
} from '#weftkit/core/components/trigger-menu/trigger-menu-levels.ts';
import type {
  TriggerArguments,
  TriggerContent,
  TriggerItem,
  TriggerItems,
  TriggerRule,
  TriggerSelect,
} from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import { createDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { isPromise } from '#weftkit/core/foundation/kernel/promise.ts';
import {
  isGroup,
  isSeparator,
  type ListboxEntry,
  type ListData,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { whileSame } from '#weftkit/core/foundation/lists/engine/while-same.ts';
import type { EditorAdapter, TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/**
 * Set when Tab made the choice: it stops at optional arguments too, and keeps an item from
 * submitting.
 */
type Tab = { readonly tab?: boolean };

/** What the menu tells whoever renders an item by hand. */
type ItemHandler = { readonly onSelect?: TriggerItem['onSelect'] };

/**
 * A choice runs through up to three steps: `choose` takes an item, `accept` settles one argument
 * at a time, and `complete` tells the handlers, writes the result and ends the level or goes on.
 * The first two read the level and the caret afresh and do nothing where either is missing.
 */
export function createTriggerSelect({
  levels,
  editor,
  options,
  items,
  find,
  highlighted,
  itemProps,
  toKey,
  waiting,
}: {
  readonly levels: TriggerLevels;
  editor(): EditorAdapter | undefined;
  options(): {
    readonly triggers?: readonly TriggerRule[] | undefined;
    readonly onSelect?: TriggerItem['onSelect'];
  };
  items(): TriggerItems | undefined;
  find(key: string): ListboxEntry | undefined;
  /** Nothing while the list isn't shown. */
  highlighted(): string | null;
  itemProps(key: string): ItemHandler | undefined;
  toKey(value: unknown): string;
  waiting(promise: PromiseLike<unknown>): void;
}) {
  let writing = false;

  // Where two items share a key, the later one wins.
  const byKey = whileSame((given: TriggerItems | undefined) => {
    const known = new Map<string, TriggerItem>();
    for (const item of listItems(given)) known.set(toKey(item.value), item);
    return known;
  });

  // Items from the options come first. A key that only the listbox knows is put together from its
  // entry and the props of its rendered part, which is how an `onSelect` given there gets heard.
  function itemOf(key: string): TriggerItem | undefined {
    const known = byKey(items()).get(key);
    if (known) return known;
    const entry = find(key);
    return entry && { ...entry, type: undefined, ...itemProps(key) };
  }

  function write(range: TextRange, content: TriggerContent, pending?: PromiseLike<unknown>) {
    writing = true;
    try {
      editor()?.replace(range, content, pending ? { pending: Promise.resolve(pending) } : {});
    } finally {
      // Reset even if `replace` throws; left at true, the levels would ignore further typing and
      // caret moves. The flag covers only changes reported before `replace` returns.
      writing = false;
    }
  }

  function choose(key: string, event: Event, how: Tab = {}) {
    const level = levels.current();
    const caret = levels.caret();
    if (!level || caret === undefined) return;
    // While arguments are written, the key stands for a value of the current one, not for a new
    // item.
    if (level.item) {
      accept(event, how, key);
      return;
    }
    const item = itemOf(key);
    if (!item || item.disabled) return;
    if (!item.arguments?.length) {
      complete({ ...level, item }, caret, event, how);
      return;
    }
    const { start, trigger } = level.match;
    // With "/" at 4, the caret at 7 and the label "move", "/move " replaces 4 to 7, and the first
    // argument starts at 4 + 6 = 10.
    const text = `${trigger}${item.label} `;
    write({ start, end: caret }, text);
    enterArgument({ ...level, item }, start + text.length, event);
  }

  function enterArgument(level: TriggerLevel, at: number, event: Event) {
    const match = { ...level.match, end: at };
    // The length of `starts` tells which argument is written: [10] is the first, [10, 17] the
    // second.
    const next = { ...level, match, starts: [...level.starts, at], queryStart: at };
    levels.enter(next, '', 'item-press', event);
  }

  /** Takes what is written as the argument, or the item that is highlighted for it. */
  function accept(event: Event, { tab = false }: Tab = {}, key = highlighted()) {
    const level = levels.current();
    const argument = level && argumentOf(level);
    const caret = levels.caret();
    if (!level || !argument || caret === undefined) return;
    const query = levels.textFrom(level.queryStart)?.trim() ?? '';
    const chosen = key === null ? undefined : itemOf(key);
    if (chosen?.disabled) return;
    // Where custom values aren't allowed, typed text counts as nothing, so a required argument
    // stays open until an item is chosen.
    const custom = argument.allowCustomValue === false ? '' : query;
    const value = chosen ? toKey(chosen.value) : custom;
    if (!value && argument.required) return;

    const label = chosen?.label ?? custom;
    const text = label && `${label} `;
    const range = { start: level.queryStart, end: caret };
    if (text) write(range, text);
    // From 10, the label "Oslo" gives "Oslo " and the next argument starts at 15. With no text
    // nothing is written, and the caret is the end.
    const end = text ? range.start + text.length : caret;
    const values = value ? { ...level.values, [argument.name]: value } : level.values;
    const left = level.item?.arguments?.slice(level.starts.length) ?? [];
    const next = { ...level, values };
    // Enter finishes once all that is left is optional; Tab finishes only when nothing is left.
    if (!left.length || (!tab && left.every(({ required }) => !required))) {
      complete(next, end, event, { tab });
    } else {
      enterArgument(next, end, event);
    }
  }

  function complete(level: TriggerLevel, end: number, event: Event, { tab = false }: Tab) {
    const { item, values, continued } = level;
    // The level keeps just the index of its rule. If the options no longer have one there, nothing
    // is written.
    const rule = options().triggers?.[level.rule];
    if (!item || !rule) return;
    // A continued level's match keeps the empty query it began with, so what was typed is read
    // from the editor.
    const query = continued ? (levels.textFrom(level.queryStart) ?? '') : level.match.query;
    const match = { ...level.match, end, query };
    // Reaches from the trigger to the end, so an item and its arguments written as text are
    // replaced as one.
    const range = { start: match.start, end };

    let prevented = false;
    let pending: PromiseLike<unknown> | undefined;
    const base = createDetails({ reason: 'item-press', event }, changeSource('item-press', event));
    const details: TriggerSelect = {
      ...base,
      // The spread copied the value as it was then; the getter also shows a cancel that comes
      // later.
      get canceled() {
        return base.canceled;
      },
      trigger: match.trigger,
      match,
      item,
      arguments: values,
      get defaultPrevented() {
        return prevented || base.canceled;
      },
      preventDefault() {
        prevented = true;
      },
      insert(content) {
        prevented = true;
        // A promise goes along only if `waitUntil` was called before; one that a handler returns
        // is known only after this write.
        write(range, content, pending);
      },
      waitUntil(promise) {
        pending = promise;
      },
    };
    // The item's own handler goes first, and the menu's is called even if the first prevented the
    // default.
    const answers = [item.onSelect, options().onSelect].map((heard) =>
      heard?.(item.value, details),
    );
    // A returned promise goes before one from `waitUntil`, and the item's before the menu's.
    pending = answers.find(isPromise) ?? pending;
    if (pending) waiting(pending);
    if (!details.defaultPrevented) {
      const content = rule.insert
        ? rule.insert(item, { match, arguments: values })
        : defaultInsert(rule, item, level, match.trigger);
      write(range, content, pending);
    }

    // Read again, since the write may have moved the caret.
    const caret = levels.caret();
    if (item.after === 'continue' && caret !== undefined) {
      // An empty match at the caret: the next level has the same rule but no trigger in the text.
      const start = { trigger: match.trigger, start: caret, end: caret, query: '' };
      const next = { rule: level.rule, match: start, queryStart: caret, starts: [], values: {} };
      levels.enter({ ...next, continued: true }, '', 'item-press', event);
      return;
    }
    levels.end('item-press', event);
    // Submits after the level has ended, so the menu offers nothing any more by then.
    if (item.after === 'submit' && !tab) editor()?.submit();
  }

  function defaultInsert(
    rule: TriggerRule,
    { value, label }: TriggerItem,
    { values, continued }: TriggerLevel,
    trigger: string,
  ): TriggerContent {
    // A continued item had no trigger typed before it, so none is written.
    const typed = continued ? '' : trigger;
    const words = [label, ...Object.values(values)].join(' ');
    if (!editor()?.tokens) return `${typed}${words} `;
    return {
      type: rule.type ?? 'mention',
      value: toKey(value),
      label: words,
      data: { trigger: typed, ...withArguments(values) },
    };
  }

  return { choose, accept, write, isWriting: () => writing };
}

const withArguments = (values: TriggerArguments) =>
  Object.keys(values).length ? { arguments: values } : {};

/**
 * A function yields no items here, so `itemOf` turns to the listbox. Groups are flattened and
 * separators dropped.
 */
function listItems(given: TriggerItems | undefined): TriggerItem[] {
  if (!given || typeof given === 'function') return [];
  return (given as ListData).flatMap((entry): TriggerItem[] => {
    if (isSeparator(entry)) return [];
    return isGroup(entry) ? entry.items.map(toListItem) : [toListItem(entry)];
  });
}
