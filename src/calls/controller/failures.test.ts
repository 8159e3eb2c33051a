/*
 * Pins down what people are told when a call or a screen share fails. The first table sends an
 * error through describeVoiceError and its result on to voiceFix, so wording and button are
 * checked together. The second feeds shareOutcome the circumstances of a share that didn't start.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { RpcError } from '#realtime/rpc.ts';
import { shareOutcome } from '#src/calls/controller/share-screen.ts';
import { describeVoiceError, VoiceError, voiceFix } from '#src/calls/controller/voice-problem.ts';

// The stubbed navigator and the silenced console would otherwise leak into the next row.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const named = (name: string, message = 'No') => new DOMException(message, name);

// The first two rows differ only in the system, which changes both advice and button. RpcError and
// VoiceError bring their own message as the title; the TypeError row falls back to "Couldn't join
// voice".
test.each([
  [
    'mac',
    named('NotAllowedError'),
    'camera',
    "Plenora can't use your camera",
    'Allow Plenora under Privacy & Security in System Settings, then try again.',
    'Open settings',
  ],
  [
    'linux',
    named('NotAllowedError'),
    'camera',
    "Plenora can't use your camera",
    "Allow Plenora in your system's privacy settings, then try again.",
    'Retry',
  ],
  [
    'linux',
    named('NotFoundError'),
    'microphone',
    'No microphone found',
    'Plug one in, or pick another microphone in Voice settings.',
    'Voice settings',
  ],
  [
    'linux',
    named('NotReadableError'),
    'screen',
    'Your screen is busy',
    'Another app may be using it. Close that app and try again.',
    'Retry',
  ],
  [
    'linux',
    new RpcError(403, { code: 'NO', message: 'Not today.' }),
    undefined,
    'Not today.',
    undefined,
    'Retry',
  ],
  ['linux', new VoiceError('Too loud.'), undefined, 'Too loud.', undefined, 'Retry'],
  [
    'linux',
    new TypeError('Failed to fetch'),
    'microphone',
    "Couldn't join voice",
    'Check your connection and try again.',
    'Retry',
  ],
] as const)('on %s, "%s" is told with a way out', (system, error, device, title, text, action) => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('navigator', { userAgent: system === 'mac' ? 'Macintosh' : 'X11; Linux' });
  const problem = describeVoiceError("Couldn't join voice", error, device);
  expect([problem.title, problem.description]).toEqual([title, text]);
  expect(voiceFix(problem, () => {})?.label).toBe(action);
});

const refused = named('NotAllowedError');

// Time alone parts the first two rows: the same refusal is "cancelled" after 2000 ms but "failed"
// after 100 ms.
test.each([
  ['who closes the picker', { ms: 2_000 }, 'cancelled'],
  ['who is refused at once', { ms: 100 }, 'failed'],
  ['who is refused at once on a Mac', { ms: 100, mac: true, access: 'unknown' }, 'blocked'],
  ['who may not, however late', { ms: 9_000, access: 'denied', error: undefined }, 'blocked'],
  [
    'whom the system refuses',
    { ms: 9_000, error: named('NotAllowedError', 'Permission denied by system') },
    'blocked',
  ],
  ['whose screen is busy', { ms: 2_000, error: named('NotReadableError') }, 'failed'],
])('%s, and shares nothing, is told the right thing', (_, attempt, outcome) => {
  // Later keys win, even undefined ones: the row with access "denied" loses the usual refusal and
  // must still come out as "blocked".
  const usual = { error: refused, access: 'granted', mac: false };
  expect(shareOutcome({ ...usual, ...attempt })).toBe(outcome);
});
