/** A row that makes a new option of what is typed, where a combobox has one. */

import { announcePending, runAction } from '#weftkit/core/components/button/action.ts';
import type {
  ComboboxOptions,
  ComboboxState,
} from '#weftkit/core/components/combobox/combobox-state.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';

/** The key of the row among the options. */
export const CREATE = '\0create';

type CreateProps = {
  readonly onCreate?: ((text: string) => unknown) | undefined;
  readonly minLength?: number | undefined;
};

export function createCreateRow(
  context: PrimitiveContext<ComboboxOptions, ComboboxState>,
  {
    itemLabelled,
    onCreated,
  }: {
    itemLabelled(label: string): string | undefined;
    /** `query` is what the option was made of, `opening` the opening that it was made in. */
    onCreated(event: Event, from: { readonly query: string; readonly opening: number }): void;
  },
) {
  const { store } = context;
  announcePending(context, () => store.get().pending);
  const props = (): CreateProps => context.props('create') ?? {};

  /** Whether what is typed could be something new. */
  function createShown(state: ComboboxState, { minLength = 1 }: CreateProps) {
    const text = state.query.trim();
    return (
      !isLocked(state) &&
      text.length >= Math.max(1, minLength) &&
      (state.multiple || state.dirty) &&
      itemLabelled(text) === undefined
    );
  }

  return {
    hasCreate: () => context.element('create') !== undefined,
    createShown,
    create(event: Event, opening: number) {
      const state = store.get();
      const { query } = state;
      if (state.pending || !createShown(state, props())) return;
      const { onCreate } = props();
      runAction(() => onCreate?.(query.trim()), changeSource('item-press', event), {
        pending: (pending) => store.set({ pending }),
        failed: (error) => store.set({ error }),
        done() {
          store.set({ error: undefined });
          onCreated(event, { query, opening });
        },
      });
    },
  };
}
