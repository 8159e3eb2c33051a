import { createContext, use, useSyncExternalStore } from 'react';
import type { Doc } from 'yjs';

/** The text of one card that several people write at once. */
export type CardTextRoom = {
  /** Nothing until the shared document is there; with `seed`, it still lacks the stored text. */
  get(): { readonly doc: Doc; readonly seed: boolean } | undefined;
  subscribe(notify: () => void): () => void;
};

/** Set where descriptions are written together. */
export const CardTextEditing = createContext<
  { readonly room: (surface: string) => CardTextRoom } | undefined
>(undefined);

/** The room of a card's text, and what it holds by now. */
export function useCardTextRoom(surface: string) {
  const room = use(CardTextEditing)?.room(surface);
  const state = useSyncExternalStore(room?.subscribe ?? subscribeToNothing, () => room?.get());
  return { room, state };
}

const subscribeToNothing = () => () => {};
