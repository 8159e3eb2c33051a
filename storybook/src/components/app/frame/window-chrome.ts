import { createContext, useContext } from 'react';

/** What the client draws itself where its window has no title bar of its own. */
export type WindowChrome = {
  canGoBack: boolean;
  canGoForward: boolean;
  onBack: () => void;
  onForward: () => void;
  onSettings: () => void;
  /** A version ready to install. */
  update: string | null;
  onUpdate: () => void;
  /** The system's window buttons lie over the client's top left corner. */
  trafficLights: boolean;
};

export const WindowChromeContext = createContext<WindowChrome | undefined>(undefined);

/** Nothing outside macOS. */
export const useWindowChrome = () => useContext(WindowChromeContext);
