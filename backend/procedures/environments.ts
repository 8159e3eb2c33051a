import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { EnvironmentChoice } from '#backend/records/environment.ts';

const text = z.string().max(16_000);
/** They are saved whole. */
const lists = {
  domains: z.array(z.string().max(300)).max(1_000).optional(),
  variables: text.optional(),
  plugins: z.array(z.string().max(300)).max(100).optional(),
  connectors: z
    .array(z.object({ name: z.string().trim().min(1).max(40), url: z.string().trim().max(500) }))
    .max(100)
    .optional(),
};

export const environmentChange = {
  network: z.enum(['full', 'limited', 'none']).optional(),
  packageManagers: z.boolean().optional(),
  setup: text.optional(),
  ...lists,
  /** The lists as they stood when they were edited. Refused with LISTS_CHANGED where they are others by now. */
  before: z.object(lists).optional(),
};

export const newSecret = {
  name: z.string().trim().min(1).max(60),
  hosts: z.array(z.string().max(300)).min(1).max(100),
  header: z.string().trim().min(1).max(60),
  prefix: z.string().trim().max(30),
  value: z.string().trim().min(1).max(4_000),
};

/** "project:<group>", "server:<server>" or "user:<bot>" */
const target = z.string().regex(/^(project|server|user):.{1,200}$/);

export const environments = {
  /** What the person can have projects of that server run with. */
  list: procedure(z.object({ serverId: z.string().max(200) })).answers<EnvironmentChoice[]>(),

  attached: procedure(z.object({ target })).answers<{ id: string } | null>(),

  /** Makes one for a server, or else the person's own. */
  create: procedure(
    z.object({ serverId: z.string().max(200), name: z.string().trim().min(1).max(100) }),
  ).answers<{ id: string }>(),

  /** The one that everything on a server runs with. The first call makes it. */
  global: procedure(z.object({ serverId: id })).answers<{ id: string }>(),

  attach: procedure(z.object({ id, target })).answers<void>(),
  detach: procedure(z.object({ target })).answers<void>(),
  update: procedure(z.object({ id, ...environmentChange })).answers<void>(),
};
