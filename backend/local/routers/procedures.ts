import { brief } from '#backend/local/routers/brief.ts';
import { catchup } from '#backend/local/routers/catchup.ts';
import { channels } from '#backend/local/routers/channels.ts';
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
import { search } from '#backend/local/routers/search.ts';
import { servers } from '#backend/local/routers/servers.ts';
import { telemetry } from '#backend/local/routers/telemetry.ts';
import { threads } from '#backend/local/routers/threads.ts';
import { unread } from '#backend/local/routers/unread.ts';
import { users } from '#backend/local/routers/users.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import type { Running } from '#backend/local/shared/feature.ts';
import { BadInput, Refusal, signedOut } from '#backend/local/shared/refusal.ts';
import type { Routers } from '#backend/local/shared/router.ts';
import type { Account, BotRow } from '#backend/local/storage/rows.ts';
import type { AnyProcedure } from '#backend/procedures/declare.ts';
import { procedures } from '#backend/procedures/index.ts';

/** What people do with each other. Features bring their own. */
const core: Routers = {
  brief,
  catchup,
  channels,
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
  search,
  servers,
  telemetry,
  threads,
  unread,
  users,
};

/** What the sign-in screen and a program that nobody has signed in to ask for. */
const OPEN_TO_ALL = new Set(['invites.preview', 'telemetry.config']);

type Run = (input: never, call: Call) => unknown;

/** Runs procedures by their names, those of all features. */
export function createProcedures(backend: Backend, running: Running[]) {
  // A name from outside is looked up among these alone.
  const byName = new Map<string, { input: AnyProcedure['input']; run: Run | { waits: Run } }>();
  for (const routers of [core, ...running.map(({ procedures = {} }) => procedures)]) {
    for (const [router, doings] of Object.entries(routers)) {
      const declared: Record<string, AnyProcedure> = procedures[router as keyof typeof procedures];
      for (const [own, run] of Object.entries(doings)) {
        const name = `${router}.${own}`;
        const input = declared[own]?.input;
        if (!input || byName.has(name)) throw new Error(`"${name}" isn't declared, or done twice`);
        byName.set(name, { input, run });
      }
    }
  }

  return {
    /** Whether it is answered within the turn, and takes this input. */
    answersNow(name: string, input: unknown): boolean {
      const procedure = byName.get(name);
      return typeof procedure?.run === 'function' && procedure.input.safeParse(input).success;
    },

    /** Runs a procedure for a person, or for a stranger where it is open to all. */
    run(me: Account | undefined, name: string, input: unknown, bot?: BotRow): unknown {
      if (!me && !OPEN_TO_ALL.has(name)) throw signedOut();
      const procedure = byName.get(name);
      if (!procedure) throw new Refusal(404, 'NOT_FOUND', `No such procedure "${name}"`);
      const checked = procedure.input.safeParse(input);
      if (!checked.success) throw new BadInput(checked.error.issues);
      const call: Call = {
        ...backend,
        bot,
        get me(): Account {
          if (!me) throw signedOut();
          return me;
        },
      };
      const { run } = procedure;
      // The declaration has just checked it.
      const data = checked.data as never;
      if (typeof run !== 'function') return run.waits(data, call);
      return backend.records.together(() => run(data, call));
    },
  };
}

export type ProcedureRunner = ReturnType<typeof createProcedures>;
