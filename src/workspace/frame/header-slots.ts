import { createContext, type ReactNode, use } from 'react';

type HeaderSlots = {
  /** Before the title: how the person gets to the navigation, where it is hidden. */
  leading: ReactNode;
  /** After the other controls. */
  trailing: ReactNode;
  /** In place of all controls, where the screen stands beside another one. */
  only?: ReactNode;
};

/**
 * What the frame puts into the header of whatever screen is open. A screen that stands around
 * another one replaces it.
 */
export const HeaderSlotsContext = createContext<HeaderSlots>({ leading: null, trailing: null });

export const useHeaderSlots = () => use(HeaderSlotsContext);
