/** What draws the sound and pictures of a call. */
export { KitCall } from '#src/calls/kit/kit-call.tsx';
export { KitCamera, KitSpeaking } from '#src/calls/kit/kit-marks.tsx';
export { KitStream } from '#src/calls/kit/kit-stream.tsx';
