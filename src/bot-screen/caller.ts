/** The bot whose call runs now. Without one, it's the app itself that works the page. */
let current: { readonly bot: string } | undefined;

export const callerName = () => current?.bot ?? 'A bot';

export async function asCaller<Result>(bot: string, run: () => Promise<Result>): Promise<Result> {
  const caller = { bot };
  current = caller;
  try {
    return await run();
  } finally {
    if (current === caller) current = undefined;
  }
}
