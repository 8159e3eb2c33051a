import { shownName } from '#backend/records/person.ts';
import type { JoinedCall, VoiceIo } from '#src/calls/controller/voice-io.ts';
import type { VoiceTarget } from '#src/calls/controller/voice-view.ts';

type Names = Pick<VoiceTarget, 'channelName' | 'serverName'>;

type Hearing = {
  /** How the place is called now. */
  named(names: Partial<Names>): void;
  lost(): void;
};

/**
 * Notices that the call's channel or conversation has another name, is gone, or that the person may no
 * longer see it.
 *
 * The lists of both come by themselves. So the call ends before it asks about a place that it can't be
 * in any more.
 */
export function followPlace(
  { target, releases }: Pick<JoinedCall, 'target' | 'releases'>,
  { live }: Pick<VoiceIo, 'live'>,
  { named, lost }: Hearing,
) {
  const { subscribe, names } = target.dm ? conversations(live) : channels(live);
  let wasThere = false;
  function look() {
    const known = names();
    const found = known?.get(target.channelId);
    // A conversation that was just begun may stand in no list yet.
    const isThere = known ? found !== undefined : wasThere;
    if (found) named(found);
    if (wasThere && !isThere) lost();
    wasThere = isThere;
  }
  releases.add(subscribe(look));
  look();
}

type Places = { subscribe: (notify: () => void) => () => void; names(): NamesById | undefined };
type NamesById = ReadonlyMap<string, Partial<Names>>;

function conversations(live: VoiceIo['live']): Places {
  const { subscribe, getSnapshot } = live.query('dms.list');
  const nameOf = (user: Parameters<typeof shownName>[0]) => ({
    channelName: `@${shownName(user)}`,
  });
  return {
    subscribe,
    names: () => byId(getSnapshot().data, ({ id, user }) => [id, nameOf(user)]),
  };
}

function channels(live: VoiceIo['live']): Places {
  const { subscribe, getSnapshot } = live.query('servers.channels');
  return {
    subscribe,
    names: () =>
      byId(getSnapshot().data, ({ _id, name, server_name }) => [
        _id,
        { channelName: name, serverName: server_name },
      ]),
  };
}

const byId = <Row>(
  rows: readonly Row[] | undefined,
  entry: (row: Row) => [id: string, names: Partial<Names>],
) => rows && new Map(rows.map(entry));
