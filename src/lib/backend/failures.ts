/** Every failure that reaches a person is worded here. */
import { RpcError, type RpcIssue } from '#realtime/rpc.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** No answer came: the backend may have done the work all the same. */
class NoAnswerError extends TypeError {
  override name = 'NoAnswerError';
}

/** True when the machine is offline or the request got no answer. */
export function noAnswer(error: unknown): boolean {
  if (globalThis.navigator?.onLine === false) return true;
  if (!(error instanceof Error)) return false;
  if (error.name === 'TimeoutError' || error.name === 'NoAnswerError') return true;
  return error instanceof TypeError && /fetch|network|load failed/i.test(error.message);
}

/** Whether the same may go through the next time: the backend didn't refuse it. */
export const mayPass = (error: unknown): boolean =>
  !(error instanceof RpcError) || error.status >= 500 || error.status === 429;

/** What is said of an account's call that got no answer. */
export const OFFLINE = "Can't reach Plenora. Check your connection and try again.";

/** Calls of the account fail with one short word, for which each form has a sentence. */
export const wordOf = (failure: unknown) => (failure instanceof Error ? failure.message : '');

/** What is said where neither the backend nor the caller has words of its own. */
export const NOT_THROUGH = "That didn't go through.";

/** One sentence for the person: the backend's own words where it gave some, else `failed`. */
export function sayError(error: unknown, failed = NOT_THROUGH, again = 'try again'): string {
  // Where `failed` asks for another try as well, once is enough.
  const what = failed.replace(/ Try again\.$/, '');
  if (noAnswer(error)) return `${what} Check your connection, then ${again}.`;
  if (!(error instanceof Error && error.message)) return failed;
  const issues = issuesOf(error)
    .slice(0, 3)
    .map(({ path, message }) => [path, message].filter(Boolean).join(': '));
  return issues.length ? `${error.message} (${issues.join('; ')})` : error.message;
}

const issuesOf = (error: Error & { issues?: RpcIssue[] }) => error.issues ?? [];

/** Puts a sentence in place of what a request without an answer fails with. */
export function plainError(error: unknown): unknown {
  const unanswered =
    error instanceof TypeError || (error instanceof Error && error.name === 'TimeoutError');
  return unanswered ? new NoAnswerError(sayError(error), { cause: error }) : error;
}

/** Fails with the sentence for the person. */
export async function saying<Value>(call: Promise<Value>, failed?: string): Promise<Value> {
  try {
    return await call;
  } catch (cause) {
    throw new Error(sayError(cause, failed), { cause });
  }
}

/** Shows a failure to the person and fails on, so that a dialog stays open with what they wrote. */
export async function telling<Value>(
  call: Promise<Value>,
  failed = 'Something went wrong.',
): Promise<Value> {
  try {
    return await call;
  } catch (error) {
    toast.error(sayError(error, failed));
    throw error;
  }
}

/** Never fails: a failure is shown to the person, and nothing comes back. */
export const attempt = <Value>(call: Promise<Value>, failed?: string): Promise<Value | undefined> =>
  telling(call, failed).catch(() => undefined);

/** Like `attempt`, for a call that answers nothing: tells whether it went through. */
export async function succeeds(call: Promise<unknown>, failed = NOT_THROUGH): Promise<boolean> {
  return !!(await attempt(
    call.then(() => true),
    failed,
  ));
}
