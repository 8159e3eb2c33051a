/*
 * Ties the menu to whichever editor is current: the editor's changes go to the levels, keydowns
 * inside its element go to the given handler, and ARIA attributes worked out from the store go
 * onto that element. Store notifications run the same update, which also notices when another
 * editor has taken over. The returned function undoes all this and ends the current level on the
 * way.
 */
import type { TriggerLevels } from '#weftkit/core/components/trigger-menu/trigger-menu-levels.ts';
import type { TriggerMenuState } from '#weftkit/core/components/trigger-menu/trigger-menu-state.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { applyAttrs } from '#weftkit/core/foundation/kernel/write-attributes.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import type { EditorAdapter } from '#weftkit/core/foundation/text/editor-adapter.ts';

const CHANNEL = 'trigger-menu';

/** Listens to the editor that the menu serves, and tells screen readers there of its list. */
export function followEditor({
  id,
  store,
  editor,
  listbox,
  levels,
  keydown,
}: {
  readonly id: string;
  readonly store: PrimitiveStore<TriggerMenuState>;
  editor(): EditorAdapter | undefined;
  readonly listbox: ListboxEngine;
  readonly levels: TriggerLevels;
  keydown(event: KeyboardEvent): void;
}) {
  let followed: EditorAdapter | undefined;
  let described: HTMLElement | undefined;
  let release = () => {};

  const attributesFor = (element: HTMLElement): Attributes => {
    const { open, navigated, highlighted, listed } = store.get();
    // A highlight counts only once `navigated` is set: an open list that merely starts with a
    // highlighted option names no active descendant.
    const reached = open && navigated ? highlighted : null;
    return {
      'aria-autocomplete': 'list',
      'aria-haspopup': 'listbox',
      'aria-controls': open ? `${id}-${listed ? 'list' : 'content'}` : undefined,
      'aria-activedescendant':
        reached !== null && listbox.element(reached)?.isConnected
          ? optionId(id, reached)
          : undefined,
      // A text of several lines is no combobox.
      'aria-expanded': element instanceof HTMLInputElement ? String(open) : undefined,
    };
  };

  function update() {
    const next = editor();
    // Update runs often, so it subscribes anew only for a different editor, after releasing the
    // old one.
    if (next !== followed) {
      release();
      followed = next;
      release = next?.subscribe(levels.onEditorChange) ?? (() => {});
    }
    const element = next?.element;
    // Compared apart from the editor, since one editor may come to show another element.
    if (described && described !== element) applyAttrs(described, {}, CHANNEL);
    described = element;
    if (element) applyAttrs(element, attributesFor(element), CHANNEL);
  }

  update();
  const leave = store.subscribe(update);
  // Before the editor's own keys, which send and write.
  const unlisten = on(
    document,
    'keydown',
    (event) => {
      // At the document, `event.target` would be the host of a shadow root; the composed path
      // starts at the real element.
      const target = event.composedPath()[0];
      if (target instanceof Node && followed?.element?.contains(target)) keydown(event);
    },
    { capture: true },
  );
  return () => {
    unlisten();
    leave();
    // Comes after `leave()`, so nothing that closing writes to the store can run update again.
    levels.end('unmount');
    release();
    followed = undefined;
    if (described) applyAttrs(described, {}, CHANNEL);
    described = undefined;
  };
}
