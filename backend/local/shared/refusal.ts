import type { z } from 'zod';

/** An expected failure: its code is for the client, its message for the person. */
export class Refusal extends Error {
  status: number;
  code: string;

  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

/** The same for what isn't there and for what the person may not know of. */
export const notFound = (what: string) =>
  new Refusal(404, 'NOT_FOUND', `That ${what} isn't there any more, or you can't see it.`);

export const forbidden = (message = "You can't do that here.") =>
  new Refusal(403, 'FORBIDDEN', message);

export const signedOut = () => new Refusal(401, 'UNAUTHORIZED', 'Sign in first.');

/** What was sent doesn't have the form that was agreed on. */
export class BadInput extends Refusal {
  issues: { path: string; message: string }[];

  constructor(issues: z.core.$ZodIssue[]) {
    super(400, 'BAD_REQUEST', "That can't be done like this.");
    this.issues = issues.map(({ path, message }) => ({ path: path.join('.'), message }));
  }
}
