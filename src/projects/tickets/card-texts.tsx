import type { ReactNode } from 'react';
import { cardTextRoom } from '#src/card-text/card-text-rooms.ts';
import { syncFlag } from '#src/sync/sync-flags.ts';
import { CardTextEditing } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';

const TOGETHER = syncFlag('cards.text') ? { room: cardTextRoom } : undefined;

/** Lets people write the descriptions of tickets together. */
export const CardTexts = ({ children }: { children: ReactNode }) => (
  <CardTextEditing value={TOGETHER}>{children}</CardTextEditing>
);
