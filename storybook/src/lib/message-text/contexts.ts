import { createContext, use } from 'react';
import type { CustomEmoji } from '#storybook/src/lib/message-text/custom-emoji.ts';

/** Opens a place of the app that a bot's reply names, such as "members"; nobody does outside the workspace. */
export const AppOpen = createContext<((target: string) => void) | undefined>(undefined);

/** Goes to a path within the app. */
export const MessageNavigation = createContext<((path: string) => void) | undefined>(undefined);

const NO_EMOJI: readonly CustomEmoji[] = [];

/** The open server's own emoji. */
export const ServerEmoji = createContext(NO_EMOJI);

export const useServerEmoji = () => use(ServerEmoji);
