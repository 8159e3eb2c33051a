/**
 * Begins to share the person's screen.
 *
 * Who closes the picker, who isn't allowed to and what just fails end in the same kind of error. What
 * tells them apart is the system's word, and how long it took.
 */
import type { SfuSelf } from '#src/calls/media/types.ts';

export const OPENING_SHARE = 'Getting ready to share…';

type Outcome = 'shared' | 'blocked' | 'cancelled' | 'failed';

/** Nobody closes a picker sooner than this. */
const QUICKEST_MS = 500;

export type ShareIo = {
  /** Whether the system lets the program see the screen. */
  access(): Promise<string>;
  mac: boolean;
  now(): number;
  opening(on: boolean): void;
  blocked(): void;
  failed(error: unknown): void;
};

export async function shareScreen(
  self: Pick<SfuSelf, 'enableScreenShare' | 'screenShareEnabled'>,
  io: ShareIo,
): Promise<Outcome> {
  const begun = io.now();
  let error: unknown;
  io.opening(true);
  try {
    await self.enableScreenShare();
  } catch (failure) {
    error = failure;
  }
  io.opening(false);
  if (self.screenShareEnabled) return 'shared';

  const ms = Math.round(io.now() - begun);
  const access = await io.access();
  const outcome = shareOutcome({ error, access, ms, mac: io.mac });
  console.warn("Screen share didn't start", { outcome, error, access, ms });
  if (outcome === 'blocked') io.blocked();
  if (outcome === 'failed') io.failed(error);
  return outcome;
}

type Attempt = { error: unknown; access: string; ms: number; mac: boolean };

export function shareOutcome({ error, access, ms, mac }: Attempt): Exclude<Outcome, 'shared'> {
  if (access === 'denied' || access === 'restricted') return 'blocked';
  if (!(error instanceof Error) || error.name !== 'NotAllowedError') return 'failed';
  if (error.message === 'Permission denied by system') return 'blocked';
  if (ms >= QUICKEST_MS) return 'cancelled';
  return mac && access !== 'granted' ? 'blocked' : 'failed';
}
