import { bots } from '#backend/local/routers/bots.ts';
import { brief } from '#backend/local/routers/brief.ts';
import { catchup } from '#backend/local/routers/catchup.ts';
import { channels } from '#backend/local/routers/channels.ts';
import { connectors } from '#backend/local/routers/connectors.ts';
import { dms } from '#backend/local/routers/dms.ts';
import { embeds } from '#backend/local/routers/embeds.ts';
import { emoji } from '#backend/local/routers/emoji.ts';
import { inbox } from '#backend/local/routers/inbox.ts';
import { invites } from '#backend/local/routers/invites.ts';
import { members } from '#backend/local/routers/members.ts';
import { messages } from '#backend/local/routers/messages.ts';
import { notifications } from '#backend/local/routers/notifications.ts';
import { pins } from '#backend/local/routers/pins.ts';
import { presence } from '#backend/local/routers/presence.ts';
import { projects } from '#backend/local/routers/projects.ts';
import { search } from '#backend/local/routers/search.ts';
import { servers } from '#backend/local/routers/servers.ts';
import { telemetry } from '#backend/local/routers/telemetry.ts';
import { threads } from '#backend/local/routers/threads.ts';
import { unread } from '#backend/local/routers/unread.ts';
import { users } from '#backend/local/routers/users.ts';
import { voice } from '#backend/local/routers/voice.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { BadInput, Refusal, signedOut } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { AnyProcedure } from '#backend/procedures/declare.ts';
import { type Procedures, procedures } from '#backend/procedures/index.ts';

/**
 * What each procedure does.
 *
 * A new one is declared in `backend/procedures/<router>.ts`; then this doesn't compile until its
 * doing stands in the router's module here.
 */
const routers: { [Name in keyof Procedures]?: Router<Name> } = {
  bots,
  brief,
  catchup,
  channels,
  connectors,
  dms,
  embeds,
  emoji,
  inbox,
  invites,
  members,
  messages,
  notifications,
  pins,
  presence,
  projects,
  search,
  servers,
  telemetry,
  threads,
  unread,
  users,
  voice,
};

// A name from outside is looked up among these alone.
const doings: Record<string, Record<string, (input: never, call: Call) => unknown>> = routers;
const byName = new Map(
  Object.entries(procedures).flatMap(([router, declarations]) =>
    Object.entries<AnyProcedure>(declarations).map(([own, { input }]) => [
      `${router}.${own}`,
      { input, run: doings[router]?.[own] },
    ]),
  ),
);

/** What the sign-in screen and a program that nobody has signed in to ask for. */
const OPEN_TO_ALL = new Set(['invites.preview', 'telemetry.config']);

/** Whether the input has the form that the procedure takes. */
export const takes = (name: string, input: unknown): boolean =>
  byName.get(name)?.input.safeParse(input).success ?? false;

/** Runs a procedure for a person, or for a stranger where it is open to all. */
export function runProcedure(
  backend: Backend,
  me: Account | undefined,
  name: string,
  input: unknown,
): unknown {
  if (!me && !OPEN_TO_ALL.has(name)) throw signedOut();
  const procedure = byName.get(name);
  if (!procedure?.run) throw new Refusal(404, 'NOT_FOUND', `No such procedure "${name}"`);
  const checked = procedure.input.safeParse(input);
  if (!checked.success) throw new BadInput(checked.error.issues);
  const call: Call = {
    ...backend,
    get me(): Account {
      if (!me) throw signedOut();
      return me;
    },
  };
  const { run } = procedure;
  // The declaration has just checked it.
  return backend.records.together(() => run(checked.data as never, call));
}
