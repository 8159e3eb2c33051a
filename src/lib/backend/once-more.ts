import { noAnswer } from '#src/lib/backend/failures.ts';

/**
 * Asks a second time when the first answer was lost. For what does nothing more the second time, as
 * joining a server does.
 */
export async function onceMore<Value>(call: () => Promise<Value>): Promise<Value> {
  try {
    return await call();
  } catch (failure) {
    if (!noAnswer(failure)) throw failure;
    return call();
  }
}
