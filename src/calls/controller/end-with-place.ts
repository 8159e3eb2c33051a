import type { JoinedCall, VoiceIo } from '#src/calls/controller/voice-io.ts';

/**
 * Notices that the call's channel or conversation is gone, or that the person may no longer see it.
 *
 * The lists of both come by themselves. So the call ends before it asks about a place that it can't be
 * in any more.
 */
export function endWithPlace(
  { target, releases }: Pick<JoinedCall, 'target' | 'releases'>,
  { live }: Pick<VoiceIo, 'live'>,
  lost: () => void,
) {
  const { subscribe, ids } = target.dm ? conversations(live) : channels(live);
  let wasThere = false;
  function look() {
    const known = ids();
    // A conversation that was just begun may stand in no list yet.
    const isThere = known?.includes(target.channelId) ?? wasThere;
    if (wasThere && !isThere) lost();
    wasThere = isThere;
  }
  releases.add(subscribe(look));
  look();
}

function conversations(live: VoiceIo['live']) {
  const { subscribe, getSnapshot } = live.query('dms.list');
  return { subscribe, ids: () => getSnapshot().data?.map(({ id }) => id) };
}

function channels(live: VoiceIo['live']) {
  const { subscribe, getSnapshot } = live.query('servers.channels');
  return { subscribe, ids: () => getSnapshot().data?.map(({ _id }) => _id) };
}
