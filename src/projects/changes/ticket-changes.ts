/**
 * The one way to change a ticket, whatever shows it.
 *
 * A change shows at once, wherever the ticket does. Those of one ticket are saved one after another, each
 * on top of the newest version; other tickets don't wait. Where somebody else has changed the same field
 * first, theirs stands, and the change fails with words that say so.
 */
import {
  MAX_TICKET_DETAIL,
  MAX_TICKET_TITLE,
  type ProjectRecord,
  TICKET_STATUSES,
  type TicketStatus,
} from '#backend/records/project.ts';
import { createLanes } from '#common/lanes.ts';
import { createWatchers } from '#common/watchers.ts';
import { type Clock, wait } from '#realtime/clock.ts';
import { RpcError } from '#realtime/rpc.ts';
import { noAnswer } from '#src/lib/backend/failures.ts';
import { tellClash } from '#src/projects/changes/tell-clash.ts';

export type TicketFields = {
  title: string;
  detail: string;
  status: string;
  /** Null for nobody. */
  owner: string | null;
};

export type TicketField = keyof TicketFields;

/** A ticket as the person sees it, and where it belongs. */
export type SeenTicket = { groupId: string; ticket: ProjectRecord };

/** What a change did, for taking it back. */
export type Changed = {
  groupId: string;
  /** As it was saved. */
  ticket: ProjectRecord;
  before: Partial<TicketFields>;
  after: Partial<TicketFields>;
};

type ChangeOptions = {
  /** The description comes out of a text that everybody writes in: it holds their words, too. */
  shared?: boolean;
};

export type TicketSave = {
  groupId: string;
  recordKey: string;
  version: number;
  title: string;
  detail: string;
  status: TicketStatus;
  owner?: string | null;
};

export type TicketSources = {
  save(input: TicketSave): Promise<ProjectRecord>;
  /** The ticket as this window has it by now. */
  find(groupId: string, id: string): ProjectRecord | undefined;
  /** The same, asked for anew. Nothing once the ticket is gone. */
  read(groupId: string, id: string): Promise<ProjectRecord | undefined>;
  nameOf(groupId: string, id: string): string;
  clock: Clock;
};

type Wish = {
  from: Partial<TicketFields>;
  to: Partial<TicketFields>;
  shared: boolean;
  /** Taking something back gives way without a word. */
  yields: boolean;
};

type Held = {
  /** The newest version that this window was told of: lists can be behind. */
  newest?: ProjectRecord;
  /** In the order in which they are saved. */
  wishes: Wish[];
  last: Promise<unknown>;
};

/** How long an answer is waited for again, each time that none came. */
const PATIENCE_MS = [1_000, 2_000, 4_000, 8_000, 15_000];

const PAUSE_MS = 200;

/** To begin many requests at once would hold up the window, and whatever else it asks for meanwhile. */
const LANES = 4;

/** Lists have caught up with what was saved by then. */
const SETTLE_MS = 60_000;

export function createTicketChanges(sources: TicketSources) {
  const { clock } = sources;
  const watchers = createWatchers();
  const inLane = createLanes(LANES);
  let tickets = new Map<string, Held>();
  let version = 0;
  let telling = false;
  let resting = false;

  /** Whoever changes hundreds at once has them shown at once, and not one after another. */
  function notify() {
    version++;
    if (telling) return;
    telling = true;
    queueMicrotask(() => {
      telling = false;
      watchers.notify();
    });
  }

  /** What went through shows already: nobody has to look through all tickets for each of hundreds. */
  function notifySoon() {
    if (resting) return;
    resting = true;
    clock.after(PAUSE_MS, () => {
      resting = false;
      notify();
    });
  }

  function lay(record: ProjectRecord): ProjectRecord {
    const held = tickets.get(record.id);
    if (!held) return record;
    const base = newer(record, held.newest);
    return held.wishes.reduce((shown, { to }) => withFields(shown, to), base);
  }

  function hold(id: string): Held {
    const held = tickets.get(id) ?? { wishes: [], last: Promise.resolve() };
    tickets.set(id, held);
    return held;
  }

  async function enqueue({ groupId, ticket }: SeenTicket, wish: Wish): Promise<Changed> {
    const all = tickets;
    const held = hold(ticket.id);
    held.wishes.push(wish);
    notify();
    const turn = held.last.then(async () => {
      let tell = notify;
      try {
        const saved = await carryOut(held, { groupId, ticket }, wish);
        tell = notifySoon;
        return { groupId, ticket: saved, before: wish.from, after: wish.to };
      } catch (failure) {
        passOver(held.wishes, wish);
        throw failure;
      } finally {
        held.wishes = held.wishes.filter((other) => other !== wish);
        // Another person may be signed in by now.
        if (all === tickets) {
          tell();
          settle(ticket.id, held);
        }
      }
    });
    held.last = turn.catch(() => {});
    return turn;
  }

  function settle(id: string, held: Held) {
    const { last } = held;
    clock.after(SETTLE_MS, () => {
      if (tickets.get(id) !== held || held.last !== last || held.wishes.length) return;
      tickets.delete(id);
      notifySoon();
    });
  }

  /** Saves what the person wants on top of whatever the ticket has become meanwhile. */
  async function carryOut(held: Held, seen: SeenTicket, wish: Wish): Promise<ProjectRecord> {
    const { groupId, ticket } = seen;
    const patience = [...PATIENCE_MS];
    const newest = () => [sources.find(groupId, ticket.id), held.newest].reduce(newer, ticket);

    /** Nothing when that version is out of date, or no answer came. */
    async function save(record: ProjectRecord, to: Partial<TicketFields>) {
      if (fieldsOf(to).every((field) => valueIn(record, field) === to[field])) return record;
      try {
        const input = saveOf(groupId, record, to);
        return await inLane(() => {
          // It would be saved as that person's.
          if (tickets.get(ticket.id) !== held)
            throw new Error('Somebody else is signed in by now.');
          return sources.save(input);
        });
      } catch (failure) {
        if (isOutdated(failure)) return;
        const pause = noAnswer(failure) ? patience.shift() : undefined;
        if (pause === undefined) throw failure;
        await wait(clock, pause);
      }
    }

    let record = newest();
    for (;;) {
      const clash = fieldsOf(wish.to).filter((field) => isTaken(record, field, wish));
      const rest = without(wish, clash);
      const saved = await save(record, rest.to);
      held.newest = newer(saved ?? record, held.newest);
      if (!saved) {
        const known = newest();
        record = known.version > record.version ? known : await readAgain(groupId, ticket.id);
        continue;
      }
      if (clash.length && !wish.yields) {
        // The other fields are saved.
        Object.assign(wish, without(wish, fieldsOf(rest.to)));
        throw tellClash(record, clash, (id) => sources.nameOf(groupId, id));
      }
      Object.assign(wish, rest);
      return saved;
    }
  }

  /** Reads the ticket as soon as the backend answers. */
  async function readAgain(groupId: string, id: string): Promise<ProjectRecord> {
    const patience = [...PATIENCE_MS];
    for (;;) {
      try {
        const record = await sources.read(groupId, id);
        if (record) return record;
        throw new Error("That ticket isn't there any more, or you can't see it.");
      } catch (failure) {
        const pause = noAnswer(failure) ? patience.shift() : undefined;
        if (pause === undefined) throw failure;
        await wait(clock, pause);
      }
    }
  }

  return {
    subscribe: watchers.add,
    version: () => version,

    /** The ticket with everything that was changed here and may not be in the answers yet. */
    lay,

    /** Fails with words for the person. */
    change(
      seen: SeenTicket,
      { title, ...others }: Partial<TicketFields>,
      { shared = false }: ChangeOptions = {},
    ): Promise<Changed> {
      const change = { ...others, ...(title !== undefined && { title: title.trim() }) };
      const shown = lay(seen.ticket);
      const fields = fieldsOf(change).filter((field) => change[field] !== valueIn(shown, field));
      const from = Object.fromEntries(fields.map((field) => [field, valueIn(shown, field)]));
      const to = Object.fromEntries(fields.map((field) => [field, change[field]]));
      return enqueue(seen, { from, to, shared, yields: false });
    },

    /** Puts back what still stands as the change left it. */
    takeBack({ groupId, ticket, before, after }: Changed): Promise<Changed> {
      const shown = lay(newer(ticket, sources.find(groupId, ticket.id)));
      const gone = fieldsOf(after).filter((field) => valueIn(shown, field) !== after[field]);
      const wish = without({ from: after, to: before }, gone);
      return enqueue({ groupId, ticket: shown }, { ...wish, shared: false, yields: true });
    },

    /** Another person is signed in. */
    forget() {
      tickets = new Map();
      notify();
    },
  };
}

const newer = (record: ProjectRecord, other: ProjectRecord | undefined): ProjectRecord =>
  other && other.version > record.version ? other : record;

const fieldsOf = (fields: Partial<TicketFields>) => Object.keys(fields) as TicketField[];

const valueIn = (record: ProjectRecord, field: TicketField): string | null => record[field] ?? null;

function withFields(record: ProjectRecord, { owner, ...fields }: Partial<TicketFields>) {
  const next = { ...record, ...fields };
  if (owner === null) delete next.owner;
  else if (owner !== undefined) next.owner = owner;
  return next;
}

/** Whether somebody else has changed the field since the person saw it. */
function isTaken(record: ProjectRecord, field: TicketField, { from, to, shared }: Wish): boolean {
  const now = valueIn(record, field);
  // A lost answer leaves what was wanted.
  return now !== from[field] && now !== to[field] && !(shared && field === 'detail');
}

function without({ from, to }: Pick<Wish, 'from' | 'to'>, fields: TicketField[]) {
  const rest = (of: Partial<TicketFields>) =>
    Object.fromEntries(Object.entries(of).filter(([key]) => !fields.includes(key as TicketField)));
  return { from: rest(from), to: rest(to) };
}

/** Later changes began from one that failed: now they begin from what was there before it. */
function passOver(wishes: Wish[], failed: Wish) {
  for (const wish of wishes.slice(wishes.indexOf(failed) + 1)) {
    for (const field of fieldsOf(wish.from)) {
      if (!(field in failed.to) || wish.from[field] !== failed.to[field]) continue;
      wish.from = { ...wish.from, [field]: failed.from[field] };
    }
  }
}

function saveOf(groupId: string, record: ProjectRecord, to: Partial<TicketFields>): TicketSave {
  const { key: recordKey, version, title, detail, status } = { ...record, ...to };
  if (!isKnown(status)) throw new Error("Tickets can't be changed while they have that status.");
  return {
    groupId,
    recordKey,
    version,
    title: title.slice(0, MAX_TICKET_TITLE),
    detail: detail.slice(0, MAX_TICKET_DETAIL),
    status,
    ...(to.owner !== undefined && { owner: to.owner }),
  };
}

const isKnown = (status: string): status is TicketStatus =>
  (TICKET_STATUSES as readonly string[]).includes(status);

const isOutdated = (failure: unknown) =>
  failure instanceof RpcError && failure.code === 'RECORD_CHANGED';
