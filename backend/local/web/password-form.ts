/** Asks on the backend's own pages whose account somebody has here. */
import { findByLogin } from '#backend/local/account/accounts.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { escapeHtml } from '#backend/local/web/answer.ts';

/** It is sent to the address of the page that it stands on. */
export const passwordForm = (button: string, problem: string) => `
  <form method="post">
    <input name="email" type="email" aria-label="Email" placeholder="Email" autocomplete="email" required autofocus>
    <input name="password" type="password" aria-label="Password" placeholder="Password" autocomplete="current-password" required>
    <button>${button}</button>
    <p role="alert">${escapeHtml(problem)}</p>
  </form>`;

/** Whose email and password were sent, or what to say to whoever sent them. */
export async function accountIn(
  backend: Backend,
  sent: URLSearchParams,
): Promise<{ account?: Account; problem: string }> {
  try {
    const [email, password] = [sent.get('email') ?? '', sent.get('password') ?? ''];
    const account = await findByLogin(backend, email, password);
    return account ? { account, problem: '' } : { problem: 'That email and password don’t match.' };
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    return { problem: failure.message };
  }
}
