import type { AddressInfo } from 'node:net';
import { admit, newAccount } from '#backend/local/account/accounts.ts';
import { createCodes } from '#backend/local/account/codes.ts';
import { createGuesses } from '#backend/local/account/guesses.ts';
import { openSession } from '#backend/local/account/sessions.ts';
import { createClock } from '#backend/local/clock/clock.ts';
import { foundCommunity } from '#backend/local/community/found.ts';
import { features as allFeatures } from '#backend/local/features.ts';
import { createRepositories } from '#backend/local/github/repositories.ts';
import { createHub } from '#backend/local/lines/hub.ts';
import { createLines, type Line } from '#backend/local/lines/open-lines.ts';
import { post } from '#backend/local/messages/posting.ts';
import { moveOldPosts } from '#backend/local/messages/threads.ts';
import { createTypingList } from '#backend/local/messages/typing-list.ts';
import { createUnreadCalls } from '#backend/local/messages/unread-calls.ts';
import { ANTHROPIC, type ModelService } from '#backend/local/minds/service.ts';
import { createMisbehaviour } from '#backend/local/misbehaviour.ts';
import { createPresenceList } from '#backend/local/people/presence-list.ts';
import { startUpkeep } from '#backend/local/people/upkeep.ts';
import { createProcedures } from '#backend/local/routers/procedures.ts';
import { addMember, newChannel } from '#backend/local/servers/membership.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { createEvents } from '#backend/local/shared/events.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { createFileStore } from '#backend/local/storage/file-store.ts';
import { openRecords } from '#backend/local/storage/records.ts';
import { createSafe } from '#backend/local/storage/safe.ts';
import { createTables } from '#backend/local/tables.ts';
import { createWebServer } from '#backend/local/web/serve.ts';

export type BackendOptions = {
  /** 0 takes any that is free. */
  port?: number;
  /** Where the records are kept; without it they end with the process. */
  folder?: string;
  /** Also serves test pages, and takes a bearer token as the first piece of the path. */
  test?: boolean;
  /** By the names that the records remember them by. */
  features?: Record<string, Feature>;
  now?: () => number;
  /** Where the models that bots think with are asked. */
  modelService?: ModelService;
  /** Origins on this machine that stand for services which connectors lead to. */
  testServices?: readonly string[];
  /** Bots stop once the credits of whoever pays are used up. */
  pausesBots?: boolean;
  mail?: (address: string, text: string) => void;
  /** Whether a connection serves several requests. */
  keepsConnections?: boolean;
};

/** The backend of this machine. */
export async function startBackend({
  port = 0,
  folder,
  test = false,
  features = allFeatures,
  now: clockTime = Date.now,
  modelService = ANTHROPIC,
  testServices = [],
  pausesBots = false,
  mail = (address, text) => console.log(`To ${address}: ${text}`),
  // One may be cut just before its next request. Browsers then ask again, but a test in Node.js would fail.
  keepsConnections = !test,
}: BackendOptions = {}) {
  let ahead = 0;
  const now = () => clockTime() + ahead;
  const hub = createHub();
  const tables = createTables();
  const records = openRecords(hub, tables, folder);
  const lines = createLines();
  const presence = createPresenceList(tables, hub, now);
  const guesses = createGuesses(now);
  const clock = createClock(now);
  const backend: Backend = {
    tables,
    records,
    files: createFileStore(folder),
    repositories: createRepositories(folder),
    safe: createSafe(folder),
    hub,
    events: createEvents(),
    lines,
    codes: createCodes(now, guesses),
    guesses,
    presence,
    typing: createTypingList(hub, now),
    unreadCalls: createUnreadCalls(tables),
    now,
    clock,
    address: () => `http://127.0.0.1:${port}`,
    modelService,
    testServices,
    pausesBots,
    // What people call things can't pass for further mails, nor steer the terminal.
    mail: (to, text) => mail(to, text.replace(/\p{C}+/gu, ' ')),
    run: (me, name, input, bot) => procedures.run(me, name, input, bot),
  };
  if (!tables.accounts.size) await foundCommunity(backend);
  // What told of them may be lost, and they would be there twice.
  else if (records.wasDamaged) noteSeeds(backend, Object.keys(features));
  // Records from before there were seeds have this one.
  else if (!tables.seeds.size) noteSeeds(backend, ['bots']);
  await sow(backend, features);
  records.together(() => moveOldPosts(tables));
  const running = Object.values(features).map((feature) => feature.start(backend));
  const procedures = createProcedures(backend, running);

  const endUpkeep = startUpkeep(backend);
  const misbehaviour = createMisbehaviour();
  const { server, forgetLive } = createWebServer(backend, procedures, running, misbehaviour, test);
  if (!keepsConnections) server.maxRequestsPerSocket = 1;

  const listen = () =>
    new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(port, '127.0.0.1', () => {
        server.off('error', reject);
        ({ port } = server.address() as AddressInfo);
        resolve();
      });
    });

  async function goDown() {
    const closed = new Promise((resolve) => server.close(resolve));
    lines.close();
    server.closeAllConnections();
    await closed;
  }

  await listen();
  for (const { ready } of running) ready?.();
  const address = backend.address();
  let written = 0;

  return {
    address,
    /** All records, for tests that need a situation which nobody can bring about yet. */
    tables,

    /**
     * Somebody new, signed in and a member of the community. Their `address` is for a page that no
     * shell adds the token to; it works while testing only.
     */
    newPerson(name: string, { guest = false } = {}) {
      const account = newAccount({
        name,
        email: `${name}@example.com`,
        email_verified: true,
        guest,
      });
      const token = records.together(() => {
        admit(backend, account);
        return openSession(backend, account._id);
      });
      return { id: account._id, name, token, address: `${address}/${token}` };
    },

    /** Has somebody write many messages at once: "Message 1" and so on, also in later calls. */
    writeMessages(channelId: string, authorId: string, count: number) {
      const draft = {
        channel_id: channelId,
        author_id: authorId,
        kind: 'text',
        data: null,
      } as const;
      records.together(() => {
        for (let left = count; left > 0; left--) {
          post(backend, { ...draft, text: `Message ${++written}` });
        }
      });
    },

    /** Gives a server many more channels and people at once: "channel-1", "person-1" and so on. */
    growServer(serverId: string, { channels, people }: { channels: number; people: number }) {
      const server = () => {
        const found = tables.servers.get(serverId);
        if (!found) throw new Error(`No server "${serverId}"`);
        return found;
      };
      records.together(() => {
        for (let index = 1; index <= channels; index++) {
          newChannel(backend, server(), { name: `channel-${index}`, type: 'text' });
        }
        for (let index = 1; index <= people; index++) {
          const account = newAccount({ name: `person-${index}` });
          tables.accounts.set(account._id, account);
          addMember(backend, server(), account);
        }
      });
    },

    /** As if so much time had gone by. */
    passTime(ms: number) {
      ahead += ms;
    },

    /** As if the disk had no room for more, or had some again. */
    fillDisk: records.fill,

    misbehave: misbehaviour.misbehave,
    behave: misbehaviour.behave,

    /** Cuts open connections: all, or those of one kind. */
    closeLines: (kind?: Line['kind']) => lines.close((line) => !kind || line.kind === kind),

    /** Leaves those that are open in place, with nothing passing any more. */
    silenceLines: (kind: Line['kind']) => lines.silence((line) => line.kind === kind),

    /** The live streams stay open, but their connections aren't known any more. */
    forgetLive,

    goDown,

    /** As a process that was started anew: with the records, but without knowing what was missed. */
    async comeBack() {
      hub.restart();
      await listen();
    },

    async close() {
      endUpkeep();
      clock.close();
      for (const { close } of running) close?.();
      presence.close();
      misbehaviour.behave();
      if (server.listening) await goDown();
      records.close();
      await backend.repositories.close();
    },
  };
}

/** The workshop has these parts already. */
function noteSeeds({ tables: { seeds }, now }: Backend, names: string[]) {
  for (const name of names) if (!seeds.has(name)) seeds.set(name, { at: now() });
}

/** Brings to the workshop what it lacks of the features' parts. */
async function sow(backend: Backend, features: Record<string, Feature>) {
  const { tables, records, now } = backend;
  for (const [name, { seed }] of Object.entries(features)) {
    if (tables.seeds.has(name)) continue;
    try {
      await seed?.(backend, (write) =>
        records.together(() => {
          write();
          tables.seeds.set(name, { at: now() });
        }),
      );
    } catch (failure) {
      // What is there can be read all the same. The next start tries again.
      if (!(failure instanceof Refusal && failure.code === 'NOT_SAVED')) throw failure;
    }
  }
}

export type LocalBackend = Awaited<ReturnType<typeof startBackend>>;
