/** The bot whose call runs now. Without one, it's the app itself that works the page. */
export type Caller = {
  readonly bot: string;
  /** Somebody else's order, on a screen that was lent. */
  readonly others?: { readonly asker: string; readonly order: string };
  /** The person agreed to all of that order. */
  agreed?: boolean;
};

let current: Caller | undefined;

export const callerNow = () => current;

export const callerName = () => current?.bot ?? 'A bot';

export async function asCaller<Result>(
  caller: Caller,
  run: () => Promise<Result>,
): Promise<Result> {
  current = caller;
  try {
    return await run();
  } finally {
    if (current === caller) current = undefined;
  }
}
