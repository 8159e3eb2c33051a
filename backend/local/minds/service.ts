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

const BUSY = "Anthropic's models are busy right now. Try again in a while.";

/** What people can do something about, in plain words; the rest as the service says it. */
const PLAIN: Partial<Record<string, string>> = {
  overloaded_error: BUSY,
  api_error: BUSY,
  timeout_error: BUSY,
  rate_limit_error: 'Your Anthropic key was used too much for now. Try again in a while.',
  not_found_error: "Your Anthropic key can't use this model. Choose another one for the bot.",
  permission_error: "Your Anthropic key can't use this model. Choose another one for the bot.",
  request_too_large: 'This got too long for the model. Ask for a part of it.',
};

/** Why there is no answer. */
export function sayServiceFailure(failure: unknown, hasBegun = false): string {
  const { status, apiMessage, name, type } = failure as Partial<APIError>;
  if (status === 401) return `Anthropic refused the key: ${apiMessage ?? "it isn't valid"}.`;
  const plain = PLAIN[type ?? ''];
  if (plain) return plain;
  if (apiMessage) return `Anthropic says: ${apiMessage}`;
  if (name === 'APIConnectionTimeoutError') return "Anthropic didn't answer in time.";
  if (status) return `Anthropic answered with an error (${status}).`;
  return hasBegun
    ? "Anthropic's answer broke off."
    : "Anthropic can't be reached from this computer.";
}
