import type { ScreenSource } from '#app/platform/platform.ts';
import type { rpc } from '#app/runtime/client.ts';

declare global {
  /** Asked by whoever shares the screen. */
  var getDisplayMediaSource: (() => Promise<ScreenSource[]>) | undefined;
}

const refused = (message: string) => new DOMException(message, 'NotAllowedError');

/** Gives the picked source; fails as the browser's own picker does when there is none. */
export function screenSource(pickScreen: typeof rpc.app.pickScreen) {
  return async (): Promise<ScreenSource[]> => {
    const answer = await pickScreen().catch(() => undefined);
    if (!answer?.ok) throw new Error("Couldn't open the screen picker");
    const pick = answer.value;
    switch (pick.status) {
      case 'picked':
        return [{ id: pick.id, name: pick.name }];
      case 'cancelled':
        throw refused('Permission denied');
      case 'denied':
        throw refused('Permission denied by system');
    }
  };
}
