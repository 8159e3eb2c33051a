import { z } from 'zod';
import { defineStore } from '#app/runtime/index.ts';

/** The call that is on. */
export const shellVoice = z.object({
  channel: z.string(),
  muted: z.boolean(),
  deafened: z.boolean(),
});

/** Where the person is, as much of it as others may see. */
export const shellActivity = z.object({
  kind: z.enum(['text', 'voice', 'project', 'forum', 'dm', 'home']),
  server: z.string().optional(),
  channel: z.string().optional(),
  icon: z.string().optional(),
  serverId: z.string().optional(),
  since: z.number(),
});

/** What the shell and the page share while the program runs. */
const schema = z.object({
  canGoBack: z.boolean(),
  canGoForward: z.boolean(),
  /** Rooms with unread messages. */
  unread: z.number(),
  voice: shellVoice.nullable(),
  activity: shellActivity.nullable(),
  /** The page's route. */
  path: z.string(),
  /** A route that the page is to open. */
  link: z.string().nullable(),
  /** A version ready to install. */
  update: z.string().nullable(),
  fullscreen: z.boolean(),
  /** The system asks the person to unlock its key store, which holds their sign-in. */
  locked: z.boolean(),
  /** Chromium runs no extension here, and without ours nobody can be signed in. */
  barred: z.boolean(),
  /** Discord knows the program, so that it can show there where the person is. */
  discord: z.boolean(),
  /** This build of the program updates itself. */
  updates: z.boolean(),
});

export type ShellState = z.output<typeof schema>;
export type ShellVoice = z.output<typeof shellVoice>;
export type ShellActivity = z.output<typeof shellActivity>;

export default defineStore({
  schema,
  persist: false,
  initial: {
    canGoBack: false,
    canGoForward: false,
    unread: 0,
    voice: null,
    activity: null,
    path: '/',
    link: null,
    update: null,
    fullscreen: false,
    locked: false,
    barred: false,
    discord: false,
    updates: false,
  },
});
