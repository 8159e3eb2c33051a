/**
 * The live stream: server-sent events at `/live?connectionId=<id>` tell which topics fired.
 *
 * The client names its topics by POST to `/live`. The stream has to be open by then: the backend
 * answers 404 with CONNECTION_NOT_FOUND for a connection that it doesn't know, or no longer.
 */
import { z } from 'zod';

/** The data of each server-sent event. */
export const liveEvent = z.object({
  subscriptionId: z.string(),
  topic: z.string(),
  eventId: z.string().optional(),
  data: z.unknown().optional(),
});
export type LiveEvent = z.infer<typeof liveEvent>;

const liveOperation = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('subscribe'),
    id: z.string(),
    topic: z.string(),
    /** The last event that this subscription got before its stream broke. */
    lastEventId: z.string().optional(),
  }),
  /** Also asks whether the backend still knows the connection: ending what never was succeeds. */
  z.object({ kind: z.literal('unsubscribe'), id: z.string() }),
]);
export type LiveOperation = z.infer<typeof liveOperation>;

/** The body of the POST. */
export const liveControl = z.object({
  connectionId: z.string(),
  operations: z.array(liveOperation),
});
export type LiveControl = z.infer<typeof liveControl>;

const liveFailure = z.object({ message: z.string(), code: z.string().optional() });

/** The answer to the POST: one result for each operation, or why none was carried out. */
export const liveControlAnswer = z.object({
  accepted: z.boolean().default(false),
  results: z
    .array(
      z.object({
        id: z.string(),
        kind: z.enum(['subscribe', 'unsubscribe']),
        ok: z.boolean(),
        error: liveFailure.optional(),
      }),
    )
    .optional(),
  error: liveFailure.optional(),
});
export type LiveControlAnswer = z.infer<typeof liveControlAnswer>;

export class LiveStreamError extends Error {
  override name = 'LiveStreamError';
  /** The backend's code, when it gave one. */
  code: string | undefined;
  /** The HTTP status of the control request, when there was an answer. */
  status: number | undefined;

  constructor(message: string, { code, status }: { code?: string; status?: number } = {}) {
    super(message);
    this.code = code;
    this.status = status;
  }
}

/** The backend no longer knows the connection: only a new stream helps. */
export const connectionLost = (failure: unknown) =>
  failure instanceof LiveStreamError &&
  (failure.code === 'CONNECTION_NOT_FOUND' || failure.code === 'CONNECTION_CLOSED');

/** Whether what failed is worth another try. */
export function isRetryable(failure: unknown): boolean {
  // A network failure, or an answer that can't be read.
  if (failure instanceof TypeError || failure instanceof SyntaxError) return true;
  if (failure instanceof DOMException) return failure.name === 'TimeoutError';
  if (!(failure instanceof LiveStreamError)) return false;
  const { code, status } = failure;
  if (code) return code === 'INTERNAL_ERROR' || connectionLost(failure);
  return status === undefined || status >= 500 || status === 429;
}
