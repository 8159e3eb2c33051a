import type { z } from 'zod';

/** What a text from outside says, or nothing when it isn't of that form. */
export function readJson<Value>(form: z.ZodType<Value>, text: string): Value | undefined {
  try {
    return form.safeParse(JSON.parse(text)).data;
  } catch {
    // Not JSON at all.
  }
}
