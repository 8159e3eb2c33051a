import type { Editor } from '@tiptap/core';
import { type RefObject, useEffect, useRef, useState } from 'react';
import type { Doc, Transaction } from 'yjs';
import { readCardText, showsCardText, writeCardText } from '#common/card-text/card-text.ts';
import { createSavedTexts, noteSaved } from '#common/card-text/saved-texts.ts';
import { MAX_LENGTH } from '#storybook/src/components/app/card-text-editor/text-limit.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';

/** The stored text and the shared one arrive on different ways. */
const PATIENCE_MS = 1_000;

type Saving = {
  /** The text with what belongs to it: whoever is in there hasn't left. */
  readonly root: RefObject<HTMLElement | null>;
  readonly editor: Editor;
  readonly doc: Doc;
  readonly detail: string;
  readonly onSave: (detail: string) => void;
};

/**
 * Saves what the person changed, when they leave the text: whoever only looks at it writes nothing.
 * Tells as well whether the stored text was changed elsewhere meanwhile.
 */
export function useCardSaving({ root, editor, doc, detail, onSave }: Saving) {
  const changed = useRef(false);
  const tell = useRef(onSave);
  useEffect(() => {
    tell.current = onSave;
  });
  /** What is stored, or on its way there: the owner may take a moment to tell. */
  const stored = useRef(detail);
  useEffect(() => {
    stored.current = detail;
  }, [detail]);

  const [saved] = useState(() => createSavedTexts(doc, detail));
  const [isForeign, setForeign] = useState(false);
  const [save] = useState(() => () => {
    if (!changed.current) return;
    changed.current = false;
    const text = writeCardText(editor.state.doc, stored.current);
    const next = text.length > MAX_LENGTH ? writeCardText(editor.state.doc) : text;
    if (next === stored.current) return;
    stored.current = next;
    noteSaved(doc, next);
    tell.current(next);
  });

  useEffect(() => {
    const note = (_update: Uint8Array, origin: unknown, _doc: Doc, { local }: Transaction) => {
      if (local && origin !== 'saved') changed.current = true;
    };
    const element = root.current;
    const releases = [
      () => doc.off('update', note),
      on(document, 'visibilitychange', () => {
        if (document.visibilityState === 'hidden') save();
      }),
      on(window, 'pagehide', save),
      element
        ? on(element, 'focusout', ({ relatedTarget }) => {
            if (!element.contains(relatedTarget as Node | null)) save();
          })
        : undefined,
    ];
    doc.on('update', note);
    return () => {
      save();
      joinReleases(releases)();
    };
  }, [doc, root, save]);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const isNews = () => !saved.has(detail) && !showsCardText(editor.state.doc, detail);
    const check = () => {
      clearTimeout(timer);
      if (!isNews()) setForeign(false);
      else timer = setTimeout(() => setForeign(isNews()), PATIENCE_MS);
    };
    check();
    const unwatch = saved.watch(check);
    return () => {
      unwatch();
      clearTimeout(timer);
    };
  }, [saved, detail, editor]);

  return {
    save,
    isForeign,
    /** Puts the stored text in the place of what everybody here sees. */
    show() {
      editor.commands.setContent(readCardText(detail).toJSON());
      noteSaved(doc, detail);
      changed.current = false;
      setForeign(false);
    },
  };
}
