/** Which pictures of the others are fetched, and which of them show. */
import type { SfuTracks } from '#backend/records/voice.ts';
import type { Release } from '#common/releases.ts';

/** A shared screen's sound travels by itself, but comes and goes like a picture. */
export const VIDEO_KINDS = ['camera', 'screen', 'screenAudio'] as const;
export type VideoKind = (typeof VIDEO_KINDS)[number];

type VideoPullIo = {
  pull(session: string, name: string, arrived: (track: MediaStreamTrack) => void): Release;
  /** Without a track, nothing shows any more. */
  show(session: string, kind: VideoKind, track: MediaStreamTrack | undefined): void;
};

type Pull = {
  name: string;
  end: Release;
  pulled?: MediaStreamTrack | undefined;
  shown?: MediaStreamTrack | undefined;
};

export type VideoPulls = ReturnType<typeof createVideoPulls>;

/**
 * What is taken off the list only hides: it mostly comes back under the same name, and then shows
 * again at once.
 */
export function createVideoPulls({ pull, show }: VideoPullIo) {
  const sessions = new Map<string, { pulls: Map<VideoKind, Pull>; listed: SfuTracks }>();

  function display(session: string, kind: VideoKind, entry: Pull, track?: MediaStreamTrack) {
    if (entry.shown === track) return;
    entry.shown = track;
    show(session, kind, track);
  }

  function begin(session: string, kind: VideoKind, name: string): Pull {
    const entry: Pull = { name, end: () => {} };
    entry.end = pull(session, name, (track) => {
      entry.pulled = track;
      const { pulls, listed } = sessions.get(session) ?? {};
      if (pulls?.get(kind) !== entry || listed?.[kind] !== name) return;
      display(session, kind, entry, track);
    });
    return entry;
  }

  function drop(session: string) {
    for (const { end } of sessions.get(session)?.pulls.values() ?? []) end();
    sessions.delete(session);
  }

  return {
    /** Brings a session in line with what it says it sends. */
    sync(session: string, listed: SfuTracks) {
      const pulls = sessions.get(session)?.pulls ?? new Map<VideoKind, Pull>();
      sessions.set(session, { pulls, listed });
      for (const kind of VIDEO_KINDS) {
        const name = listed[kind];
        const entry = pulls.get(kind);
        if (entry && (!name || entry.name === name)) {
          display(session, kind, entry, name ? entry.pulled : undefined);
        } else if (name) {
          entry?.end();
          if (entry) display(session, kind, entry);
          pulls.set(kind, begin(session, kind, name));
        }
      }
    },

    drop,

    stopAll() {
      for (const session of [...sessions.keys()]) drop(session);
    },
  };
}
