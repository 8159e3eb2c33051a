import type { Clock } from '#realtime/clock.ts';
import { inTime } from '#realtime/in-time.ts';
import { type LiveControl, liveControlAnswer } from '#realtime/live-protocol.ts';
import { readJson } from '#realtime/read-json.ts';
import type { Fetch } from '#realtime/rpc.ts';

type ControlOptions = {
  url: string;
  fetch: Fetch;
  clock: Clock;
  headers?: () => Record<string, string>;
};

// The requests beside a stream wait for one another: one that nobody answers would hold up all.
const GIVE_UP_MS = 15_000;

/** Has operations carried out beside a live stream; `answer` is missing when it can't be read. */
export const askControl = ({ url, fetch, clock, headers }: ControlOptions, control: LiveControl) =>
  inTime(clock, GIVE_UP_MS, async (signal) => {
    const response = await fetch(url, {
      method: 'POST',
      headers: { ...headers?.(), 'content-type': 'application/json' },
      body: JSON.stringify(control),
      signal,
      // Without any word on the cache: past it, the browser asks for leave before each request anew.
    });
    const { ok, status, statusText } = response;
    return { ok, status, statusText, answer: readJson(liveControlAnswer, await response.text()) };
  });
