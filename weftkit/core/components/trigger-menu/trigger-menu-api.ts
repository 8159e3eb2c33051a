/** What a trigger menu does: it follows the text, shows what answers it, and writes what is chosen. */
import { announcePending } from '#weftkit/core/components/button/action.ts';
import { createTriggerLoader } from '#weftkit/core/components/trigger-menu/trigger-loader.ts';
import { followEditor } from '#weftkit/core/components/trigger-menu/trigger-menu-editor.ts';
import { createTriggerKeyboard } from '#weftkit/core/components/trigger-menu/trigger-menu-keyboard.ts';
import {
  argumentOf,
  createTriggerLevels,
  type TriggerLevel,
} from '#weftkit/core/components/trigger-menu/trigger-menu-levels.ts';
import { createTriggerSelect } from '#weftkit/core/components/trigger-menu/trigger-menu-select.ts';
import type {
  TriggerMenuOptions,
  TriggerMenuState,
} from '#weftkit/core/components/trigger-menu/trigger-menu-state.ts';
import {
  createStatusSpeech,
  statusText,
} from '#weftkit/core/components/trigger-menu/trigger-menu-status.ts';
import {
  isLoader,
  type TriggerArgument,
  type TriggerContent,
  type TriggerMatch,
} from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { whenKept } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import { itemKey, type ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { createFilteredListbox } from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import type { ItemProps } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { keepListing } from '#weftkit/core/foundation/lists/engine/listing.ts';
import { fieldNameOf } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import {
  contentAnchor,
  placementOptions,
} from '#weftkit/core/foundation/popups/display/popup-placement.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import { triggerMenuPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import { unopened } from '#weftkit/core/foundation/popups/popup/popup-steps.ts';
import type {
  OpenRequest,
  PopupCloseResult,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import type { CaretRect } from '#weftkit/core/foundation/text/editor-adapter.ts';

/**
 * One array for all empty answers, so that comparing by identity sees no change between them.
 */
const NO_ITEMS: ListData = [];

type Cause = { readonly reason?: string | undefined; readonly event?: Event | undefined };

export type TriggerMenuApi = ReturnType<typeof createTriggerMenuApi>;

/**
 * Text that stands behind a trigger comes from `levels` to `enter`, which fills the store with
 * query and items; `settle` then opens or hides the list and sets its highlight. The parts refer
 * to each other in a ring: `levels` names `select`, `loader`, `control` and `speech`, which are
 * made further down. That works because it names them only within functions. Calling one of these
 * during set-up would hit a `const` that isn't initialised yet.
 */
export function createTriggerMenuApi(
  context: PrimitiveContext<TriggerMenuOptions, TriggerMenuState>,
) {
  const { id, store, options, element } = context;
  /** The rectangle that the list stands at, kept while the editor has none. */
  let place: CaretRect | undefined;

  // The owner's editor wins over the one in the store. Both are read at each call, so an editor
  // that comes late or is exchanged is picked up.
  const editor = () => options().editor ?? store.get().editor;
  const rules = () => options().triggers ?? [];
  /** Owners who load by themselves tell how that stands. */
  const setStatus = (status: string) => {
    if (options().status === undefined) store.set({ status });
  };
  // Without a level the index is -1, where an array holds nothing, so the answer is undefined and
  // not the first rule.
  const ruleNow = () => rules()[levels.current()?.rule ?? -1];
  // An argument hides the items of its rule even if it has none itself. Undefined then means free
  // text, as `isFreeText` reads it, and must not fall back to the rule's list.
  const itemsOf = (level: TriggerLevel) => {
    const argument = argumentOf(level);
    return argument ? argument.items : rules()[level.rule]?.items;
  };
  const isFreeText = (level: TriggerLevel) => !!argumentOf(level) && !itemsOf(level);
  const itemProps = (key: string) => context.props('item', key) as ItemProps | undefined;

  const listbox = createFilteredListbox({
    store,
    focus: 'virtual',
    items: () => store.get().items,
    toKey: itemKey,
    query: () => store.get().query,
    filter() {
      const level = levels.current();
      // What was loaded is an answer already.
      if (!level || isLoader(itemsOf(level))) return false;
      return ruleNow()?.filter ?? 'contains';
    },
    loop: () => options().loop ?? true,
    skipDisabled: true,
    active: () => store.get().open,
    container: () => element('list') ?? element('content'),
    onRegister: onceAfterBind(() => store.set({ mounts: store.get().mounts + 1 })),
  });
  keepListing(store, listbox);

  const levels = createTriggerLevels({
    editor,
    rules,
    isWriting: () => select.isWriting(),
    apply: enter,
    close(reason, event) {
      // Cancelled first, so that no late answer fills the store again after the reset. The
      // `trigger` of null below also makes the next `enter` count as new, even at the same place.
      loader.cancel();
      control.hide({ reason, event });
      store.set({
        trigger: null,
        argument: undefined,
        hint: '',
        navigated: false,
        query: '',
      });
      setStatus('idle');
      // Forgotten here, or the next list could stand where this one did while the editor has no
      // rectangle yet.
      place = undefined;
      speech.request();
    },
  });

  const select = createTriggerSelect({
    levels,
    editor,
    options,
    items: () => store.get().items,
    find: listbox.find,
    // Nothing counts as highlighted while the list is closed, so a key can't choose an entry that
    // nobody sees.
    highlighted: () => (store.get().open ? store.get().highlighted : null),
    itemProps: (key) => context.props('item', key),
    toKey: itemKey,
    waiting(promise) {
      // A count and not a flag, since several choices may be waiting at once: with two, `pending`
      // goes to 2 and is back at 0 only when both have settled. A rejection counts down as well,
      // or the menu would stay pending for good.
      const count = (by: number) => store.set({ pending: store.get().pending + by });
      count(1);
      promise.then(
        () => count(-1),
        () => count(-1),
      );
    },
  });

  // Only late answers come this way; what is there at once is returned by `load` and handled in
  // `enter`. `settle` runs last, since it decides by the items and the status.
  const loader = createTriggerLoader((items, status) => {
    store.set({ items });
    setStatus(status);
    settle('input-change');
  });

  const popup = createPopup(context, {
    preset: triggerMenuPreset,
    behavior: { movesFocus: false },
    rules: (core) => ({
      trigger: () => editor()?.element,
      returnFocus: false,
      details: () => ({ trigger: levels.current()?.match.trigger }),
      dismiss(request) {
        const { reason, event } = request;
        // The level ends only if the popup did hide. Escape alone turns the trigger down, so that
        // it stays closed while it stands there; after any other reason it may open again.
        if (control.hide(request)) levels.end(reason, event, { dismiss: reason === 'escape-key' });
      },
      onOpenChange(open) {
        // The next opening then starts with a fresh highlight, not with the entry where the last
        // one ended.
        if (!open) store.set({ highlighted: null, navigated: false });
      },
      bind: () => ({
        anchor() {
          const content = core.element('content');
          const { anchor } = core.contentProps();
          return content && contentAnchor(content, anchor, () => caretAnchor);
        },
        position: () => placementOptions(core.contentProps(), { side: 'bottom', align: 'start' }),
      }),
    }),
  });
  const { control } = popup.internal;

  const speech = createStatusSpeech(
    () =>
      statusText(store.get(), {
        active: levels.current() !== undefined,
        count: listbox.count(),
      }),
    () => {
      const region = element('status');
      return region && { element: region, writes: !!context.props('status')?.text };
    },
  );
  announcePending(context, () => store.get().pending > 0);

  /** Where the trigger stands, or the argument. */
  function rectNow(): CaretRect {
    const level = levels.current();
    // An argument or a continued level is measured at the start of its query, anything else at the
    // trigger itself. Neither moves while the person types on, so the list stays put. If the
    // editor has no rectangle the last one is used again, and an empty one in the corner if there
    // never was any.
    const start = level?.item || level?.continued ? level.queryStart : level?.match.start;
    place = (start === undefined ? undefined : editor()?.rectAt(start)) ?? place;
    return place ?? { x: 0, y: 0, width: 0, height: 0 };
  }
  // One lasting object that measures anew at each call, so that whoever holds it follows the text.
  const caretAnchor = {
    getBoundingClientRect() {
      const { x, y, width, height } = rectNow();
      return new DOMRect(x, y, width, height);
    },
  };

  // The level of the last `enter`. It isn't cleared on closing, which is why `isNew` also asks
  // whether the store still has a trigger.
  let shown: TriggerLevel | undefined;

  function enter(
    level: TriggerLevel,
    query: string,
    reason: string,
    openReason: string,
    event?: Event,
  ) {
    // Compares the fields and not the objects, so a fresh level object for the same place is no
    // new one. Typing on is not new, while the next argument is, as it has another number of
    // `starts`. A new level resets `navigated` and lets the loader be tried afresh.
    const isNew =
      !shown ||
      !store.get().trigger ||
      shown.rule !== level.rule ||
      shown.item !== level.item ||
      shown.starts.length !== level.starts.length ||
      shown.queryStart !== level.queryStart;
    shown = level;
    const argument = argumentOf(level);
    const { trigger } = level.match;
    if (isNew) {
      const field = editor()?.element;
      const fieldName = field ? fieldNameOf(field, id) : null;
      store.set({ trigger, argument: argument?.name, navigated: false, fieldName });
    }
    store.set({ hint: hintOf(level, query) });
    // The store is written before the owner hears of it, so `getQuery` already gives the new query
    // inside the callback. A bare trigger after a close calls nobody, since the query was reset to
    // empty there.
    if (query !== store.get().query) {
      store.set({ query });
      options().onQueryChange?.(query, { reason, event, trigger, argument: argument?.name });
    }

    const items = itemsOf(level);
    if (isLoader(items)) {
      const ready = loader.load(items, query, isNew);
      // A slow loader gives undefined here. The old items are emptied, since they answer another
      // query, and the "loading" status keeps the list visible until the answer comes. An empty
      // list is an answer too, and leads to "idle".
      store.set({ items: ready ?? NO_ITEMS });
      setStatus(ready ? 'idle' : 'loading');
    } else if (isNew || items !== store.get().items) {
      // A loader of the level before may still be on its way, and its answer would replace this
      // list. Items that are undefined are kept so, unless the text is free: `isVisible` tells
      // them apart from an empty list.
      loader.cancel();
      store.set({ items: isFreeText(level) ? [] : (items as ListData | undefined) });
      setStatus('idle');
    }
    settle(openReason, event);
  }

  function isVisible() {
    const level = levels.current();
    if (!level || isFreeText(level)) return false;
    const { items, settled, hasEmpty } = store.get();
    // Without `items` the entries are those that register themselves. Until that has settled, none
    // found yet doesn't mean none, so the list counts as filled. An empty list of items has no
    // such grace: it shows only while loading or with an empty part.
    const hasEntries = listbox.entries().length > 0 || (!items && !settled);
    return hasEntries || store.get().status === 'loading' || hasEmpty;
  }

  /** Shows or hides the list as it deserves, with its highlight. */
  function settle(reason: string, event?: Event) {
    const visible = isVisible();
    const { open } = store.get();
    if (visible && !open) control.attempt({ reason, event, by: 'keyboard' });
    else if (!visible && open) control.hide({ reason, event });
    // Comes after the opening, since a closed list gets no highlight.
    settleHighlight();
    speech.request();
  }

  function settleHighlight() {
    const { open, highlighted, navigated } = store.get();
    if (!open) return;
    const entries = listbox.entries();
    const isThere = entries.some(({ key }) => key === highlighted);
    let next = isThere ? highlighted : null;
    // A highlight that was navigated to stays for as long as its entry is there. Otherwise the
    // first enabled entry takes it, or the first of all if every one is disabled. With
    // `autoHighlight` off, the highlight only stays or goes, and is never moved to another entry.
    if ((options().autoHighlight ?? true) && !(isThere && navigated)) {
      next = listbox.firstEnabled() ?? entries[0]?.key ?? null;
    }
    if (next !== highlighted) listbox.highlight(next, { focus: false });
  }

  store.subscribe((_liveOnly, _delivered, changed) => {
    // `settle` and the highlight write to the store themselves, so listening to every key would
    // make this answer its own changes.
    if (!changed.some((key) => key === 'mounts' || key === 'items')) return;
    // An open list that lost its entries closes here, but a closed one is not opened.
    if (store.get().open && !isVisible()) settle('input-change');
    else settleHighlight();
  });

  context.onOptions(() => {
    const level = levels.current();
    const items = level && itemsOf(level);
    // Owners often write the same list anew for each render.
    if (!items || isLoader(items) || sameWithin(items, store.get().items)) return;
    // By the time this runs the level may have ended or given way to another, so it is entered
    // again only if it is still the same object.
    queueMicrotask(() => {
      if (levels.current() === level) levels.enter(level, store.get().query, 'input-change');
    });
  });

  const keyboard = createTriggerKeyboard({ options, store, levels, select, listbox, popup });

  whenKept(() => followEditor({ id, store, editor, listbox, levels, keydown: keyboard.keydown }));
  // Neither a late answer nor a waiting announcement may reach a menu that is gone.
  context.onDestroy(() => {
    loader.cancel();
    speech.cancel();
  });

  const getMatch = (): TriggerMatch | undefined => {
    const level = levels.current();
    if (!level) return undefined;
    // The end and the query come from the caret and the store, since these may be ahead of the
    // match that the level holds.
    return { ...level.match, end: levels.caret() ?? level.match.end, query: store.get().query };
  };

  return {
    ...popup,
    id,
    getQuery: () => store.get().query,
    getMatch,
    focus: () => editor()?.element?.focus(),

    setOpen(open: boolean, { reason = 'imperative', event }: Cause = {}) {
      // Compared before and after, since a request may change nothing: in a free-text argument
      // `settle` finds nothing to show, and the answer is false.
      const before = store.get().open;
      if (!open) levels.end(reason, event);
      else if (levels.current()) settle(reason, event);
      else levels.reopen(reason, event);
      return store.get().open !== before;
    },

    /** Opens with a trigger, and writes that where none stands. Settles when the menu closes. */
    open({
      trigger = rules()[0]?.char,
      reason = 'imperative',
      event,
      signal,
    }: OpenRequest = {}): Promise<PopupCloseResult> {
      const current = editor();
      if (signal?.aborted || !current || !trigger) return unopened(reason, event);
      // Focus is moved only if there is no caret. It is asked for again below, and if there is
      // still none nothing can be written, so the menu counts as unopened.
      if (levels.caret() === undefined) current.element?.focus();
      if (levels.matchAtCaret()?.match.trigger !== trigger) {
        const caret = levels.caret();
        if (caret === undefined) return unopened(reason, event);
        select.write({ start: caret, end: caret }, trigger);
      }
      levels.reopen(reason, event);
      // Writing the trigger doesn't ensure a level. Right behind a letter, a rule with the default
      // boundary doesn't match, and the promise then settles as unopened.
      return levels.current() ? control.show({ reason, event, signal }) : unopened(reason, event);
    },
    close({ reason = 'imperative', event }: Cause = {}) {
      const { open } = store.get();
      levels.end(reason, event);
      return open && !store.get().open;
    },

    /**
     * For owners who know that what a loader finds has changed: who answers at once is asked anew. Slow
     * ones are left in peace until more is typed.
     */
    refresh() {
      const level = levels.current();
      if (!level || !isLoader(itemsOf(level)) || !loader.answersAtOnce()) return;
      // The same level with the same query is not new, so `onQueryChange` stays silent while the
      // loader is asked again.
      levels.enter(level, store.get().query, 'input-change');
    },

    /** Writes at the caret, in the place of what was typed for the menu. */
    insert(content: TriggerContent) {
      const caret = levels.caret();
      if (caret === undefined) return;
      select.write({ start: levels.current()?.match.start ?? caret, end: caret }, content);
      levels.end('item-press');
    },

    internal: Object.assign(popup.internal, {
      listbox,
      itemProps,
      caretAnchor,
      choose: select.choose,
      filterQuery: () => store.get().query,
      itemCount: listbox.count,
      visibleItems: () => listbox.visibleData()?.data ?? NO_ITEMS,
      // Entries that register themselves may still be on their way until the list has settled, so
      // nothing is called empty before that. Given items can be judged at once.
      isEmpty: ({ settled, items }: TriggerMenuState) =>
        (settled || !!items) && !listbox.entries().length,
      hover(key: string, event: PointerEvent) {
        // A finger doesn't rest on an entry before it presses, so touch moves no highlight.
        if (event.pointerType === 'touch' || store.get().highlighted === key) return;
        listbox.highlight(key, { focus: false });
      },
    }),
  };
}

/** What is still to be written: the argument at the caret, until something stands there. */
function hintOf(level: TriggerLevel, query: string) {
  // Begins with the argument at the caret, and drops it once something is typed there. With one
  // start and the arguments `user` and `reason`, an empty query gives "<user> <reason>", and the
  // first letter leaves "<reason>".
  const left = level.item?.arguments?.slice(level.starts.length - 1) ?? [];
  const shown = query ? left.slice(1) : left;
  const nameOf = ({ hint, name }: TriggerArgument) => hint ?? `<${name}>`;
  return level.item ? shown.map(nameOf).join(' ') : '';
}
