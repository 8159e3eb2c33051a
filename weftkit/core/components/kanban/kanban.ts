/**
 * A board: cards in columns, moved by pointer and by keyboard.
 *
 * A list that holds what it held stays the same one, so that a card on its way draws only the columns it
 * leaves and enters.
 */
import {
  keepSame,
  type Lists,
  listOf,
} from '#weftkit/core/foundation/drag-and-drop/arrangement.ts';
import type { MoveDetails, MoveDraft } from '#weftkit/core/foundation/drag-and-drop/draft-move.ts';
import { createTransfer } from '#weftkit/core/foundation/drag-and-drop/transfer.ts';
import { flag } from '#weftkit/core/foundation/kernel/attributes.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { deriveState } from '#weftkit/core/foundation/kernel/derive.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

export type KanbanDetails = ChangeDetails & MoveDetails;

type KanbanState = {
  /** As the owner has them. */
  lists: Lists;
  /**
   * The draft of a move under way, null while no card is held. The owner's lists stay untouched
   * until the move is committed.
   */
  moving: MoveDraft | null;
  /** As they show, with the card on its way. */
  shown: Lists;
  /** The card on its way, and whether a pointer drags it. */
  held: string | null;
  /**
   * The same card as held while a pointer has it, and null when keys move it.
   */
  dragged: string | null;
  /** The column that it is over. */
  over: string | null;
  disabled: boolean;
};

export const kanban = definePrimitive({
  name: 'kanban',
  options: {
    lists: typed<Lists>('value'),
    onListsChange: typed<(lists: Lists, details: KanbanDetails) => void>('callback'),
    disabled: 'boolean',
    columnLabel: typed<(column: string) => string>('callback'),
    cardLabel: typed<(card: string) => string>('callback'),
    controller: 'value',
  },
  state: ({ lists = {} }): KanbanState => ({
    lists,
    moving: null,
    shown: lists,
    held: null,
    dragged: null,
    over: null,
    disabled: false,
  }),
  // Lists that the owner doesn't give are left out, so that the state keeps its own instead of
  // losing them.
  sync: ({ lists, disabled = false }) => ({ disabled, ...(lists && { lists }) }),
  controlled: ['lists'],
  api(context) {
    const { store, options } = context;
    const change = createChange(context);
    const columnLabel = (column: string) => options().columnLabel?.(column) ?? column;
    const cardLabel = (card: string) => options().cardLabel?.(card);

    const transfer = createTransfer(context, {
      key: 'lists',
      draft: 'moving',
      // A finished move goes through change, where the owner may cancel it.
      set: (lists, details) => change('lists', lists, details),
      disabled: () => store.get().disabled,
      label: cardLabel,
      listLabel: columnLabel,
    });
    deriveState(context, ['shown', 'held', 'dragged', 'over'], (state) => {
      const { moving, shown } = state;
      const next = keepSame(transfer.lists(state), shown);
      const names = Object.keys(next);
      // If no list differs, the old object is kept too. The count is compared because, with a
      // column removed, the names that remain could all still match.
      const isSame =
        names.length === Object.keys(shown).length &&
        names.every((name) => next[name] === shown[name]);
      // Looks for the card in the draft, not in the owner's lists, which still have it in the
      // column it came from.
      const over = moving && listOf(moving.lists, moving.key);
      return {
        shown: isSame ? shown : next,
        held: moving?.key ?? null,
        dragged: moving?.pointer ? moving.key : null,
        over: over ?? null,
      };
    });

    // An exact key wins over a label, so a label that equals another's key can't take its place.
    // Labels are compared without regard to case, and the first match counts.
    const named = (wanted: string, names: readonly string[], labelOf: (name: string) => string) =>
      names.find((name) => name === wanted) ??
      names.find((name) => labelOf(name).toLowerCase() === wanted.toLowerCase());

    return {
      /** All cards, for whoever chooses one by its name. */
      cards: () =>
        Object.entries(store.get().lists).flatMap(([column, cards]) =>
          cards.map((card) => ({
            value: card,
            label: `${cardLabel(card) ?? card} (${columnLabel(column)})`,
          })),
        ),
      /** Takes a card and a column by key or by label; without an index it goes to the end. */
      moveCard(card: string, column: string, index = Number.POSITIVE_INFINITY) {
        const { lists, disabled } = store.get();
        const to = named(column, Object.keys(lists), columnLabel);
        const key = named(card, Object.values(lists).flat(), (one) => cardLabel(one) ?? one);
        // False when the board is disabled or a name isn't found; otherwise the answer is that of
        // the transfer.
        return !disabled && !!to && !!key && transfer.move(key, to, index);
      },
      internal: {
        ...transfer,
        columnLabel,
        /** Enter on a card that rests is its click. */
        cardKeydown(event: KeyboardEvent, card: string, element: HTMLElement) {
          // While a card is held, all keys go on to the transfer. At rest only a Space pressed on
          // the card itself does, so one typed in something inside the card stays there.
          const rests = store.get().held === null;
          if (rests && (event.key !== ' ' || event.target !== element)) return;
          transfer.keydown(event, card);
        },
      },
    };
  },
  agent: { actions: ['moveCard'], items: (api) => api.cards() },
  slots: (slot) => ({
    root: slot({
      // Hands out the lists as they show, not the owner's, so whoever draws the columns from them
      // has the held card where it is at the moment.
      state: ({ shown, held }) => ({ lists: shown, held }),
      attrs: ({ disabled }) => ({ 'data-disabled': flag(disabled) }),
    }),
    column: slot({
      role: 'group',
      props: { value: 'key' },
      selects: {
        lists: [],
        moving: [],
        held: [],
        dragged: [],
        shown: [],
        // A column compares over with its own key alone. The entries with an empty list aren't
        // read by its state or attrs.
        over: ({ props }) => [props.value],
      },
      state: ({ over }, { props: { value } }) => ({ over: over === value }),
      attrs: ({ over }, { api, props: { value } }) => ({
        'aria-label': api.internal.columnLabel(value),
        'data-over': flag(over === value),
      }),
      bind: (element, { api, props }) => api.internal.bindList(element, props.value),
    }),
    card: slot({
      focus: 'native',
      keys: ['Space'],
      props: { value: 'key' },
      selects: {
        lists: [],
        moving: [],
        shown: [],
        over: [],
        // Likewise a card asks only whether it is the one held or dragged, so a move concerns the
        // card that starts or ends it and not its neighbours.
        held: ({ props }) => [props.value],
        dragged: ({ props }) => [props.value],
      },
      state: ({ held, dragged }, { props: { value } }) => ({
        moving: held === value,
        dragging: dragged === value,
      }),
      // A disabled board drops the description, since its cards can't be moved then.
      attrs: ({ held, dragged, disabled }, { props: { value } }) => ({
        type: 'button',
        'aria-roledescription': disabled ? undefined : 'card you can move',
        'data-moving': flag(held === value),
        'data-dragging': flag(dragged === value),
      }),
      bind: (element, { api, props }) => api.internal.bindItem(element, props.value),
      on: {
        // Passes the element along, because cardKeydown compares it with the target of the event.
        keydown: (event, { api, el, props }) => api.internal.cardKeydown(event, props.value, el),
        pointerdown: (event, { api, props }) => api.internal.pointerdown(event, props.value),
      },
    }),
  }),
});
