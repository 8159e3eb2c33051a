/*
 * Joins the routers into one plain object, so that a procedure is reached by two names, as in
 * `procedures.pins.pin`. Each entry carries the zod check for its input and, for the compiler
 * alone, the type of its answer; no code that does the work is attached here. The keys are
 * shorthand for the imported names, so renaming an import without an alias also renames the router
 * for everyone who looks it up. A router that is imported but not listed in the object stays out
 * of both the value and the type.
 */
import { apps, platform } from '#backend/procedures/apps.ts';
import { plan, seats, wallet } from '#backend/procedures/billing.ts';
import { bots } from '#backend/procedures/bots.ts';
import { brief } from '#backend/procedures/brief.ts';
import { catchup } from '#backend/procedures/catchup.ts';
import { channels } from '#backend/procedures/channels.ts';
import { connectors } from '#backend/procedures/connectors.ts';
import { debug } from '#backend/procedures/debug.ts';
import { dms } from '#backend/procedures/dms.ts';
import { embeds } from '#backend/procedures/embeds.ts';
import { emoji } from '#backend/procedures/emoji.ts';
import { environments } from '#backend/procedures/environments.ts';
import { github } from '#backend/procedures/github.ts';
import { groups } from '#backend/procedures/groups.ts';
import { inbox } from '#backend/procedures/inbox.ts';
import { invites } from '#backend/procedures/invites.ts';
import { keys } from '#backend/procedures/keys.ts';
import { members } from '#backend/procedures/members.ts';
import { messages } from '#backend/procedures/messages.ts';
import { notifications } from '#backend/procedures/notifications.ts';
import { pins } from '#backend/procedures/pins.ts';
import { presence } from '#backend/procedures/presence.ts';
import { projects } from '#backend/procedures/projects.ts';
import { reports } from '#backend/procedures/reports.ts';
import { search } from '#backend/procedures/search.ts';
import { servers } from '#backend/procedures/servers.ts';
import { telemetry } from '#backend/procedures/telemetry.ts';
import { threads } from '#backend/procedures/threads.ts';
import { unread } from '#backend/procedures/unread.ts';
import { users } from '#backend/procedures/users.ts';
import { voice } from '#backend/procedures/voice.ts';

/** Every procedure of the backend, by router. */
export const procedures = {
  apps,
  bots,
  brief,
  catchup,
  channels,
  connectors,
  debug,
  dms,
  embeds,
  emoji,
  environments,
  github,
  groups,
  inbox,
  invites,
  keys,
  members,
  messages,
  notifications,
  pins,
  plan,
  platform,
  presence,
  projects,
  reports,
  search,
  seats,
  servers,
  telemetry,
  threads,
  unread,
  users,
  voice,
  wallet,
};

/**
 * Taken from the object itself, so a new router shows up here without a second list.
 * `InputOf<Procedures['pins']['pin']>`, for example, comes out as `{ id: string }`.
 */
export type Procedures = typeof procedures;
