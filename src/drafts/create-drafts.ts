/**
 * What the person has begun in each place and not sent: the text, what it answers, its files, a
 * correction, and messages on their way. It survives a restart.
 *
 * A place is a channel, by its id, or something else to write in, as "answer:" with a question's id.
 */

import type { Unsent } from '#app/stores/unsent.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';

// Each write sends the whole settings record to the shell, which waits until it is on the disk.
const SAVE_MS = 600;

/** Whoever types on and on loses no more than this in a power cut. */
const LONGEST_MS = 1_000;

/** By each person's id, "/" and a place. */
type ByPlace<Value> = Readonly<Record<string, Value>>;

/** Both are saved together: words that leave a draft are among the messages on their way. */
export type Begun = { drafts: ByPlace<string>; unsent: ByPlace<Unsent> };

/** What of it has changed, by its key: with null, that one is gone. */
type Change = { [Part in keyof Begun]?: Record<string, unknown> };

type DraftStorage = {
  /** Asked once, at the first use: from then on this window's copy is the truth. */
  load: () => Begun;
  /** Hears of each change before the page comes to anything else. */
  note: (begun: Begun, change: Change) => void;
  /** May answer once it is where it outlives the machine. */
  save: (begun: Begun) => unknown;
  /** The id of who is signed in: the next account on this computer has drafts of its own. */
  person: () => string;
  /** Calls back when the page may be about to go. */
  watchLeave: (leave: () => void) => Release;
  clock?: Clock;
};

const NOTHING: Unsent = {};

export function createDrafts({
  load,
  note,
  save,
  person,
  watchLeave,
  clock = systemClock,
}: DraftStorage) {
  const watchers = createWatchers();
  let begun: Begun | undefined;
  let unsaved: { since: number; cancel: Release; now: () => void } | undefined;
  let lastSave: unknown;
  let noted: Change | undefined;

  function write() {
    const since = unsaved?.since ?? clock.now();
    unsaved?.cancel();
    const now = () => {
      cancel();
      unsaved = undefined;
      lastSave = save(all());
    };
    const wait = Math.min(SAVE_MS, since + LONGEST_MS - clock.now());
    const stopWaiting = clock.after(Math.max(0, wait), now);
    const stopWatching = watchLeave(now);
    function cancel() {
      stopWaiting();
      stopWatching();
    }
    unsaved = { since, cancel, now };
  }

  function tellNoted() {
    if (noted) note(all(), noted);
    noted = undefined;
  }

  function change<Part extends keyof Begun>(part: Part, key: string, value?: Begun[Part][string]) {
    const { [key]: _, ...others } = all()[part];
    begun = { ...all(), [part]: value === undefined ? others : { ...others, [key]: value } };
    // Together, or a crash in between would lose the words of a message that has just left its draft.
    if (!noted) queueMicrotask(tellNoted);
    noted = { ...noted, [part]: { ...noted?.[part], [key]: value ?? null } };
    write();
    watchers.notify();
  }

  const keyOf = (place: string) => `${person()}/${place}`;

  function all(): Begun {
    if (begun) return begun;
    const { drafts, unsent } = load();
    // Drafts were once kept by channel alone.
    const placed = Object.entries(drafts).map(([key, text]) => [
      key.includes('/') ? key : keyOf(key),
      text,
    ]);
    begun = { drafts: Object.fromEntries(placed), unsent };
    return begun;
  }

  function placesIn(kept: ByPlace<unknown>, beginning = ''): string[] {
    const own = keyOf('');
    return Object.keys(kept).flatMap((key) =>
      key.startsWith(own + beginning) ? [key.slice(own.length)] : [],
    );
  }

  return {
    /** The empty text where there is none. */
    getDraft: (place: string): string => all().drafts[keyOf(place)] ?? '',

    /** Where the person has a draft, of the places whose names begin so. */
    draftsAt: (beginning: string) => placesIn(all().drafts, beginning),

    saveDraft(place: string, text: string) {
      const key = keyOf(place);
      if (text === (all().drafts[key] ?? '')) return;
      change('drafts', key, text.trim() ? text : undefined);
    },

    /** The same object until something in it changes. */
    getUnsent: (place: string): Unsent => all().unsent[keyOf(place)] ?? NOTHING,

    /** Replaces what is given of it. */
    saveUnsent(place: string, fields: Partial<Unsent>) {
      const key = keyOf(place);
      const old = all().unsent[key] ?? NOTHING;
      const next = withoutEmpty({ ...old, ...fields });
      if (JSON.stringify(next) === JSON.stringify(old)) return;
      change('unsent', key, Object.keys(next).length ? next : undefined);
    },

    /** Where the person has something unsent. */
    placesUnsent: () => placesIn(all().unsent),

    /** Resolves once all of it outlives the program. */
    async kept() {
      unsaved?.now();
      await lastSave;
    },

    onDrafts: watchers.add,
  };
}

export type Drafts = ReturnType<typeof createDrafts>;

const withoutEmpty = (unsent: Unsent): Unsent =>
  Object.fromEntries(
    Object.entries(unsent).filter(
      ([, value]) => value !== undefined && !(Array.isArray(value) && !value.length),
    ),
  );
