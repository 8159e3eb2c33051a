/** Follows the list of who is in the call, and fetches what the others send. */
import type { SfuTrackListing, SfuTracks } from '#backend/records/voice.ts';
import type { Release } from '#common/releases.ts';
import { Participant, type Participants } from '#src/calls/media/participants.ts';
import { createVideoPulls } from '#src/calls/media/video-pulls.ts';

/** How long the list may do without this window after it has spoken up. */
const OFF_LIST_MS = 4_000;

/** How long the others have to come back when all were cut off together. */
const BACK_MS = 10_000;

type RosterOptions = {
  joined: Participants;
  /** This window's own session, by which the list knows it. */
  peerId(): string;
  pull(session: string, name: string, arrived: (track: MediaStreamTrack) => void): Release;
  /** Tells once more that this window is here. */
  speakUp(): void;
  onKicked(): void;
};

/** Somebody's microphone as it is being fetched, and what they were last listed with. */
type Known = { mic?: { name: string; end: Release } | undefined; listing: string };

export function createRoster({ joined, peerId, pull, speakUp, onKicked }: RosterOptions) {
  const known = new Map<Participant, Known>();
  let latest: readonly SfuTrackListing[] = [];
  let listedAs = '';
  let check: ReturnType<typeof setTimeout> | undefined;
  /** Runs while others may still be on their way back. */
  let returning: ReturnType<typeof setTimeout> | undefined;

  const pulls = createVideoPulls({
    pull,
    show(session, kind, track) {
      const participant = joined.map.get(session);
      if (!participant) return;
      console.info(`[sfu] shows ${participant.name}'s ${kind}: ${track ? 'on' : 'off'}`);
      joined.setVideo(participant, kind, track);
    },
  });

  const isListed = () => latest.some(({ session }) => session === peerId());

  /** The list may be behind, or the backend was started anew. Or somebody was sent away. */
  function checkPresence() {
    if (isListed()) listedAs = peerId();
    else if (listedAs && listedAs === peerId() && !check) {
      console.info('[sfu] off the list: checking');
      speakUp();
      clearTimeout(returning);
      returning = setTimeout(() => {
        returning = undefined;
        follow(latest);
      }, BACK_MS);
      check = setTimeout(() => {
        check = undefined;
        if (!isListed()) onKicked();
      }, OFF_LIST_MS);
    }
  }

  function drop(participant: Participant) {
    known.get(participant)?.mic?.end();
    known.delete(participant);
    pulls.drop(participant.id);
  }

  function syncMic(participant: Participant, held: Known, name: string | undefined) {
    // Muted, nothing comes, and the same name means the same track when they speak again.
    if (name && held.mic?.name !== name) {
      held.mic?.end();
      const end = pull(participant.id, name, (track) => {
        participant.audioTrack = track;
        if (participant.audioEnabled) joined.setAudio(participant, true);
      });
      held.mic = { name, end };
    }
    if (participant.audioEnabled !== (name !== undefined)) {
      joined.setAudio(participant, name !== undefined);
    }
  }

  function sync(participant: Participant, tracks: SfuTracks) {
    const held = known.get(participant) ?? { listing: '' };
    known.set(participant, held);
    syncMic(participant, held, tracks.mic);
    const listing = JSON.stringify(tracks);
    if (listing !== held.listing) console.info(`[sfu] ${participant.name} lists ${listing}`);
    held.listing = listing;
    pulls.sync(participant.id, tracks);
  }

  function follow(listings: readonly SfuTrackListing[]) {
    const others = new Map(
      listings.filter(({ session }) => session !== peerId()).map((each) => [each.session, each]),
    );
    const people = new Set([...others.values()].map(({ userId }) => userId));
    for (const participant of joined.toArray()) {
      if (others.has(participant.id)) continue;
      if (returning && !people.has(participant.userId)) continue;
      drop(participant);
      joined.map.delete(participant.id);
      joined.emit('participantLeft', participant);
    }
    for (const [session, listing] of others) {
      const before = joined.map.get(session);
      const participant = before ?? new Participant(listing);
      joined.map.set(session, participant);
      sync(participant, listing.tracks);
      if (!before) joined.emit('participantJoined', participant);
    }
  }

  return {
    listen(listings: readonly SfuTrackListing[] | undefined) {
      latest = listings ?? [];
      checkPresence();
      // They are about to hear why.
      if (listings) follow(listings);
    },

    stop() {
      clearTimeout(check);
      clearTimeout(returning);
      for (const participant of [...known.keys()]) drop(participant);
    },
  };
}
