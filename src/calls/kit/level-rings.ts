import { voice } from '#src/calls/controller/voice.ts';
import { loudness } from '#src/calls/media/playback.ts';

/** Lights a ring as loud as somebody speaks, at each frame and past React. */
export const levelRing = (userId: string) => (ring: HTMLElement | null) => {
  if (!ring) return;
  let frame = 0;
  const draw = () => {
    // What nobody can see draws nothing anew.
    ring.style.setProperty('--level', loudness(voice.level(userId)).toFixed(1));
    frame = requestAnimationFrame(draw);
  };
  draw();
  return () => cancelAnimationFrame(frame);
};
