import { Claim } from '#src/account/claim.tsx';
import { VerifyEmail } from '#src/account/verify-email.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';

/** Asks a guest for what makes a full account, then for the code that was mailed to them. */
export function openClaim() {
  openDialog(Claim, { onClaimed: (email) => openDialog(VerifyEmail, { email }) });
}
