/** The address that somebody signed in with last, so that they needn't type it again. */
const LAST_EMAIL = 'plenora.last-email';

/** Empty for none. */
export function lastEmail(): string {
  try {
    return localStorage.getItem(LAST_EMAIL) ?? '';
  } catch {
    return '';
  }
}

export function rememberEmail(email: string) {
  try {
    localStorage.setItem(LAST_EMAIL, email.trim());
  } catch {
    // Then it is typed once more.
  }
}

export function forgetEmail() {
  try {
    localStorage.removeItem(LAST_EMAIL);
  } catch {
    // It was never kept.
  }
}
