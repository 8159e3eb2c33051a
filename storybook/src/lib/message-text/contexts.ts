import { createContext } from 'react';

/** Opens a place of the app that a bot's reply names, such as "members"; nobody does outside the workspace. */
export const AppOpen = createContext<((target: string) => void) | undefined>(undefined);

/** Goes to a path within the app. */
export const MessageNavigation = createContext<((path: string) => void) | undefined>(undefined);
