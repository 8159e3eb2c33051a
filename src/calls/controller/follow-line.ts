import type { CallControl, JoinedCall, VoiceIo } from '#src/calls/controller/voice-io.ts';

/** Shows for how long the others are out of reach. */
export function followLine(
  { client, releases }: Pick<JoinedCall, 'client' | 'releases'>,
  { get, set }: Pick<CallControl, 'get' | 'set'>,
  { page, isOnline }: Pick<VoiceIo, 'page' | 'isOnline'>,
) {
  let isLost = false;
  function look() {
    const reconnecting = isLost || !isOnline();
    if (reconnecting !== get().reconnecting) set({ reconnecting });
  }
  client.meta.on('socketConnectionUpdate', ({ state }) => {
    isLost = state === 'reconnecting';
    look();
  });
  const doubt = () => {
    look();
    // Without a network a call may go on, where all of it is on this machine.
    client.check();
  };
  page.addEventListener('online', look);
  page.addEventListener('offline', doubt);
  releases.add(() => {
    page.removeEventListener('online', look);
    page.removeEventListener('offline', doubt);
  });
  look();
}
