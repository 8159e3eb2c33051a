import { createContext, type ReactNode, use } from 'react';
import { createPortal } from 'react-dom';

type PanelSlots = { readonly lead: Element | null; readonly actions: Element | null };

/** The places that the head of a project's panel has for the view below. */
export const PanelHead = createContext<PanelSlots | undefined>(undefined);

type PanelHeadPartProps = {
  /** A trail stands in place of the tabs, actions at the end. */
  readonly slot: keyof PanelSlots;
  readonly children: ReactNode;
};

/** Puts something into the head; without one around, it stands where it is. */
export function PanelHeadPart({ slot, children }: PanelHeadPartProps) {
  const slots = use(PanelHead);
  if (!slots) return children;
  const place = slots[slot];
  return place && createPortal(children, place);
}
