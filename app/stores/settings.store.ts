import { z } from 'zod';
import { defineStore } from '#app/runtime/index.ts';
import { unsent } from '#app/stores/unsent.ts';

const effort = z.enum(['low', 'medium', 'high']).nullable();

/** The person's preferences: one record, checked alike by the shell and the page. */
const schema = z.object({
  openAtLogin: z.boolean(),
  closeToTray: z.boolean(),
  notifications: z.boolean(),
  notificationText: z.boolean().default(true),

  muteShortcut: z.string(),
  deafenShortcut: z.string(),
  disconnectShortcut: z.string().default('CommandOrControl+Shift+E'),
  cameraShortcut: z.string().default(''),
  pushToTalkShortcut: z.string().default(''),
  pushToMuteShortcut: z.string().default(''),

  inputMode: z.enum(['voice', 'push-to-talk']).default('voice'),
  /** Milliseconds. */
  pushToTalkDelay: z.number().min(0).max(2000).default(200),
  autoSensitivity: z.boolean().default(true),
  /** Decibels. */
  sensitivity: z.number().min(-100).max(0).default(-50),
  noiseSuppression: z.boolean().default(true),
  enhancedNoise: z.boolean().default(true),
  echoCancellation: z.boolean().default(true),
  autoGainControl: z.boolean().default(true),

  soundEffects: z.boolean().default(true),
  messageSounds: z.boolean().default(true),
  soundVolume: z.number().min(0).max(100).default(60),
  /** By person id. */
  userVolumes: z.record(z.string(), z.number().min(0).max(2)).default({}),
  userMutes: z.array(z.string()).default([]),
  /** Empty for the system's own choice. */
  inputDevice: z.string().default(''),
  outputDevice: z.string().default(''),

  showMembers: z.boolean().default(true),
  foldedCategories: z.array(z.string()).default([]),
  discordActivity: z.boolean().default(true),
  discordInvite: z.boolean().default(false),
  reduceMotion: z.boolean().default(false),
  theme: z.enum(['system', 'light', 'dark']).default('system'),
  updateChannel: z.enum(['release', 'latest']).default('release'),
  /** By channel id. */
  drafts: z.record(z.string(), z.string()).default({}),
  /** What else is begun there. One that can't be read costs no other setting. */
  unsent: z.record(z.string(), unsent.catch({})).default({}),
  /** What waits for the backend's answer, by what it is. */
  kept: z.record(z.string(), z.string()).default({}),
  panelWidths: z.record(z.string(), z.number()).default({}),
  hiddenModels: z.array(z.string()).default([]),
  projectDefaults: z
    .object({
      coordinator: z.string().nullable(),
      threads: z.string().nullable(),
      effort: z.object({ coordinator: effort, threads: effort }),
      alwaysPr: z.boolean(),
    })
    .default({
      coordinator: null,
      threads: null,
      effort: { coordinator: null, threads: null },
      alwaysPr: false,
    }),
});

export type Settings = z.output<typeof schema>;

const initial = schema.parse({
  openAtLogin: false,
  closeToTray: true,
  notifications: true,
  muteShortcut: 'CommandOrControl+Shift+M',
  deafenShortcut: 'CommandOrControl+Shift+D',
});

const written = schema.pick({ drafts: true, unsent: true, kept: true });

export default defineStore({
  schema,
  initial,
  /** No setting, such as one of a newer program, costs the words that somebody has begun. */
  rescue(stored) {
    const { data } = written.safeParse(stored);
    return data && { ...initial, ...data };
  },
});
