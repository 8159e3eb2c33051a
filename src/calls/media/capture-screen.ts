const FRAME_RATE = 30;

/** Only there a screen has sound that can be shared. */
const hasSound = navigator.userAgent.includes('Windows');

// TypeScript's own types of the page lack both.
type OwnSound = { restrictOwnAudio?: boolean };
type DesktopConstraints = {
  mandatory: { chromeMediaSource: 'desktop'; chromeMediaSourceId: string; maxFrameRate?: number };
};

/** Lets the person choose a screen or window. Fails as the browser does when they don't. */
export async function captureScreen(): Promise<MediaStream> {
  const pick = globalThis.getDisplayMediaSource;
  const stream = pick ? await capturePicked(await pick()) : await captureDisplay();
  await leaveOutCall(stream);
  return stream;
}

const captureDisplay = () =>
  navigator.mediaDevices.getDisplayMedia({
    video: { frameRate: { ideal: FRAME_RATE } },
    audio: hasSound && ({ restrictOwnAudio: true } as MediaTrackConstraints),
  });

/** One pick is good for one capture. */
function capturePicked([source]: { id: string }[]) {
  if (!source) throw new DOMException('Permission denied', 'NotAllowedError');
  const desktop = { chromeMediaSource: 'desktop', chromeMediaSourceId: source.id } as const;
  const video: DesktopConstraints = { mandatory: { ...desktop, maxFrameRate: FRAME_RATE } };
  const audio: DesktopConstraints = { mandatory: desktop };
  const constraints = { video, audio: hasSound && audio } as unknown as MediaStreamConstraints;
  return navigator.mediaDevices.getUserMedia(constraints);
}

/** With the call in it, the others would hear themselves: then the screen is shared without sound. */
async function leaveOutCall(stream: MediaStream) {
  for (const track of stream.getAudioTracks()) {
    await track
      .applyConstraints({ restrictOwnAudio: true } as MediaTrackConstraints)
      .catch(() => {});
    if ((track.getSettings() as OwnSound).restrictOwnAudio) continue;
    track.stop();
    stream.removeTrack(track);
  }
}
