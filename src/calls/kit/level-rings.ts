import { voice } from '#src/calls/controller/voice.ts';
import { loudness } from '#src/calls/media/playback.ts';

/** Lights a ring as loud as somebody speaks, at each frame and past React. */
export const levelRing = (userId: string) => (ring: HTMLElement | null) => {
  if (!ring) return;
  let frame = 0;
  const draw = () => {
    ring.style.setProperty('--level', String(loudness(voice.level(userId))));
    frame = requestAnimationFrame(draw);
  };
  draw();
  return () => cancelAnimationFrame(frame);
};
