/** The service whose models bots think with. */
import type Anthropic from '@anthropic-ai/sdk';
import type { APIError } from '@anthropic-ai/sdk';

export type ModelService = {
  address: string;
  /** How long an answer may take to begin, or to go on. */
  patienceMs: number;
};

export const ANTHROPIC: ModelService = { address: 'https://api.anthropic.com', patienceMs: 60_000 };

/** Loads its code with the first use: few have a key. */
export async function openClient(service: ModelService, apiKey: string): Promise<Anthropic> {
  const { default: Client } = await import('@anthropic-ai/sdk');
  return new Client({
    apiKey,
    // What isn't given here is taken from the environment.
    authToken: null,
    baseURL: service.address,
    logLevel: 'off',
    timeout: service.patienceMs,
    streamIdleTimeout: service.patienceMs,
    // Told to wait an hour, it would.
    maxRetries: 0,
  });
}

/** Why there is no answer, in the service's own words where it gave some. */
export function sayServiceFailure(failure: unknown, hasBegun = false): string {
  const { status, apiMessage, name } = failure as Partial<APIError>;
  if (status === 401) return `Anthropic refused the key: ${apiMessage ?? "it isn't valid"}.`;
  if (apiMessage) return `Anthropic says: ${apiMessage}`;
  if (name === 'APIConnectionTimeoutError') return "Anthropic didn't answer in time.";
  if (status) return `Anthropic answered with an error (${status}).`;
  return hasBegun
    ? "Anthropic's answer broke off."
    : "Anthropic can't be reached from this computer.";
}
