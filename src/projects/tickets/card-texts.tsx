/*
 * Provides the shared editing of ticket descriptions to everything inside, if the flag for it is
 * on. With the flag off the context value is undefined and no delivery is started.
 */
import { type ReactNode, useEffect } from 'react';
import { cardTextRoom, deliverCardTexts } from '#src/card-text/card-text-rooms.ts';
import { syncFlag } from '#src/sync/sync-flags.ts';
import { CardTextEditing } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';

/**
 * Read once when the module loads, so a flag changed later has no effect here until the page is
 * loaded anew. Being one constant, it never makes the context's readers redraw.
 */
const TOGETHER = syncFlag('cards.text') ? { room: cardTextRoom } : undefined;

/** Lets people write the descriptions of tickets together. */
export function CardTexts({ children }: { children: ReactNode }) {
  useEffect(() => {
    if (TOGETHER) deliverCardTexts();
  }, []);
  return <CardTextEditing value={TOGETHER}>{children}</CardTextEditing>;
}
