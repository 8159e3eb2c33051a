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

/** Puts something into the head; without one around, it has a line of its own. */
export function PanelHeadPart({ slot, children }: PanelHeadPartProps) {
  const slots = use(PanelHead);
  if (!slots) {
    return <div className="flex min-h-11 shrink-0 items-center gap-1 px-4.5">{children}</div>;
  }
  const place = slots[slot];
  return place && createPortal(children, place);
}
