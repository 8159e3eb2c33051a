import { z } from 'zod';
import type { Fetch } from '#realtime/rpc.ts';
import type { Address } from '#src/lib/backend/address.ts';
import { OFFLINE } from '#src/lib/backend/failures.ts';

type AccountCallOptions = { fetch: Fetch; address: Address; reauth: () => Promise<void> };

/** Calls for a signed-in person's own account. Unless told otherwise, they fail with one word. */
export function createAccountCalls({ fetch, address, reauth }: AccountCallOptions) {
  async function post(path: string, body: unknown) {
    const response = await fetch(address.backendUrl(path), {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
    const answer: unknown = await response.json().catch(() => undefined);
    return { ok: response.ok, status: response.status, answer };
  }

  /** Fails with the word for the backend's code. */
  async function ask(path: string, body: unknown, words: Record<string, string>) {
    const { ok, answer } = await post(path, body);
    if (!ok) throw new Error(words[refusalOf(answer).code ?? ''] ?? 'offline');
    return answer;
  }

  return {
    /** Makes a guest's account a full one. */
    async claim(email: string, name: string, password: string) {
      await ask(
        '/api/claim',
        { email: email.trim(), name, password },
        {
          NAME_TAKEN: 'taken',
          EMAIL_TAKEN: 'email-taken',
          BAD_EMAIL: 'bad-email',
          BAD_NAME: 'bad-name',
          SHORT_PASSWORD: 'short',
          INVALID: 'invalid',
        },
      );
      await reauth();
    },

    async addEmail(email: string) {
      await ask(
        '/api/email',
        { email: email.trim() },
        { EMAIL_TAKEN: 'email-taken', INVALID: 'invalid', HAS_EMAIL: 'email-taken' },
      );
    },

    /** Without a code, one is mailed. */
    async verifyEmail(code?: string) {
      await ask('/api/verify', code === undefined ? {} : { code }, {
        NO_EMAIL: 'no-email',
        BAD_CODE: 'code',
        RATE_LIMITED: 'limited',
      });
      if (code !== undefined) await reauth();
    },

    /** With a code that a server's manager made. Gives the address to sign in with. */
    async resetPassword(code: string, password: string): Promise<string> {
      const answer = await ask(
        '/api/reset',
        { code, password },
        { SHORT: 'short', BAD_CODE: 'code', HAS_EMAIL: 'has-email' },
      );
      return offlineUnless(resetAnswer, answer).email;
    },

    /** Makes a code for a member who can't sign in. Fails with a sentence, or "offline". */
    async makeResetCode(serverId: string, memberId: string): Promise<{ code: string }> {
      const { ok, status, answer } = await post('/api/reset-link', { serverId, memberId });
      if (ok) return offlineUnless(resetLinkAnswer, answer);
      if (status !== 403) throw new Error('offline');
      throw new Error(
        refusalOf(answer).code === 'HAS_EMAIL'
          ? 'They have an email on their account, so they can reset their password from the sign-in screen with an emailed code.'
          : "You can't make a reset code for them.",
      );
    },

    /** Answers a check with what the deletion asks for. Fails with a `DeletionError`. */
    async deleteAccount(wish: DeletionWish): Promise<DeletionCheck | undefined> {
      const { ok, answer } = await post('/api/delete-account', wish);
      if (ok) return deletionCheck.safeParse(answer).data;
      const { message, code = '', servers } = refusalOf(answer);
      throw new DeletionError(message ?? DELETION_SENTENCES[code] ?? OFFLINE, servers);
    },
  };
}

const refusal = z.object({
  code: z.string().optional().catch(undefined),
  message: z.string().min(1).optional().catch(undefined),
  servers: z
    .array(z.object({ name: z.string() }))
    .optional()
    .catch(undefined),
});
const refusalOf = (answer: unknown) => refusal.safeParse(answer).data ?? {};

const resetAnswer = z.object({ email: z.string() });
const resetLinkAnswer = z.object({ code: z.string() });

function offlineUnless<Value>(form: z.ZodType<Value>, answer: unknown): Value {
  const { data } = form.safeParse(answer);
  if (data === undefined) throw new Error('offline');
  return data;
}

type DeletionWish =
  | { check: true }
  /** Has a code mailed. */
  | { send: true }
  | { confirm: string; password?: string; code?: string };

const deletionCheck = z.looseObject({
  /** What shows that it is the person: guests have nothing to show. */
  proof: z.enum(['password', 'code', 'none']),
  /** What they still own. */
  servers: z.array(z.object({ name: z.string() })).default([]),
});
export type DeletionCheck = z.infer<typeof deletionCheck>;

/** Says in a sentence why the account is still there. */
export class DeletionError extends Error {
  override name = 'DeletionError';
  /** Those that the person has to hand on first. */
  servers: { name: string }[] | undefined;

  constructor(message: string, servers?: { name: string }[]) {
    super(message);
    this.servers = servers;
  }
}

const DELETION_SENTENCES: Record<string, string> = {
  WRONG_PASSWORD: "That password doesn't match.",
  BAD_CODE: "That code doesn't work. Ask for a new one.",
  CONFIRM: 'Type DELETE to confirm.',
  OWNS_SERVERS: 'Hand on or delete the servers you own first.',
  NO_EMAIL: 'This account has no email.',
};
