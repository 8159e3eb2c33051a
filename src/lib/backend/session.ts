/** Who is signed in, as the page knows it. The shell alone holds the account's token. */
import { z } from 'zod';
import { createReleases } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import type { SessionIds } from '#realtime/live-topics.ts';
import { type Fetch, type Rpc, RpcError } from '#realtime/rpc.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import type { Address } from '#src/lib/backend/address.ts';

const RETRY_MS = 5000;

export const NOBODY: SessionIds = { profile: '', auth: '', name: '', audiences: [] };

const sessionAnswer = z.object({ user: z.object({ id: z.string() }).nullish() }).nullable();

type SessionOptions = {
  rpc: Rpc;
  fetch: Fetch;
  address: Address;
  clock: Clock;
  surroundings: Surroundings;
  /** Whether the shell holds a token. */
  signedIn: () => Promise<boolean>;
  /** Another account, or none any more. */
  onSwitch: (to: SessionIds) => void;
  /** The same person has signed in anew: what was open went by a token that is no longer good. */
  onReturn: () => void;
};

export function createSession(options: SessionOptions) {
  const { rpc, address, clock, surroundings } = options;
  const watchers = createWatchers();
  let ids = NOBODY;
  let signedOut: boolean | undefined;
  const waiting: (() => void)[] = [];
  let newest = 0;

  function setIds(next: SessionIds) {
    const isOther = accountOf(ids) !== accountOf(next);
    ids = next;
    if (isOther) options.onSwitch(next);
    else if (signedOut && next !== NOBODY) options.onReturn();
  }

  /** It is known who is signed in, for all who wait for that. */
  function settle(nobody: boolean) {
    signedOut = nobody;
    watchers.notify();
    for (const resolve of waiting.splice(0)) resolve();
  }

  async function readIds(doubted: boolean): Promise<SessionIds> {
    if (!(await options.signedIn())) return NOBODY;
    // Where the backend knows nobody, one refusal says it.
    const known = doubted ? await readAuth() : undefined;
    const [person, audiences, auth] = await Promise.all([
      rpc.users.current(),
      rpc.projects.audiences(),
      known ?? readAuth(),
    ]);
    return { profile: person.id, auth, name: person.name, audiences };
  }

  async function readAuth(): Promise<string> {
    const response = await options.fetch(address.backendUrl('/api/auth/get-session'));
    if (!response.ok) throw new RpcError(response.status);
    return sessionAnswer.parse(await response.json())?.user?.id ?? '';
  }

  /** Waits for a while, or until the network is back. */
  const pause = () =>
    new Promise<void>((resolve) => {
      const releases = createReleases();
      const end = () => {
        releases.release();
        resolve();
      };
      releases.add(clock.after(RETRY_MS, end));
      releases.add(surroundings.on('online', end));
    });

  /** Goes on until it is sure, or until a newer reading has begun. */
  async function read(turn: number, doubted: boolean): Promise<void> {
    while (turn === newest) {
      try {
        const next = await readIds(doubted);
        if (turn !== newest) return;
        setIds(next);
        return settle(next === NOBODY);
      } catch (failure) {
        if (turn !== newest) return;
        // The token is no longer good.
        if (failure instanceof RpcError && failure.status === 401) return settle(true);
        await pause();
      }
    }
  }

  /** Finds out who is signed in, and resolves when that is known. */
  const reauth = (doubted = false) =>
    new Promise<void>((resolve) => {
      waiting.push(resolve);
      void read(++newest, doubted);
    });

  return {
    reauth: () => reauth(),
    /** The backend knows nobody by the token any more: it may have been ended elsewhere. */
    doubt() {
      if (signedOut === false && !waiting.length) void reauth(true);
    },
    ids: () => ids,
    /** Resolves once no change of the account is under way. */
    settled: () =>
      new Promise<void>((resolve) => {
        if (waiting.length) waiting.push(resolve);
        else resolve();
      }),
    /** Nothing before the first reading has ended. */
    signedOut: () => signedOut,
    subscribe: watchers.add,
  };
}

/** Some accounts have no session of their own to tell them apart by. */
const accountOf = ({ auth, profile }: SessionIds) => auth || profile;
