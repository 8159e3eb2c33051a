import { desktop } from '#src/desktop.tsx';
import { signOut } from '#src/lib/backend/link.ts';
import { wantSignInForm } from '#src/sign-in/next-screen.ts';

export const NOT_SIGNED_OUT =
  "Couldn't sign out: Plenora can't be reached. Check your connection and try again.";

/** Signs out on this machine and shows the form; tells whether that worked. */
export async function leaveAccount({ isGuest }: { isGuest: boolean }): Promise<boolean> {
  // Also to guests, who leave for another account.
  wantSignInForm();
  const leave =
    desktop()?.account.signOutEverywhere() ??
    signOut().then(
      () => true,
      () => false,
    );
  const left = await leave.catch(() => false);
  if (!left) wantSignInForm(!isGuest);
  return left;
}
