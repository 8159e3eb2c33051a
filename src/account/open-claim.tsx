import { Claim } from '#src/account/claim.tsx';
import { VerifyEmail } from '#src/account/verify-email.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { focusComposer } from '#src/workspace/focus-composer.ts';

/** Asks a guest for what makes a full account, then for the code that was mailed to them. */
export function openClaim() {
  openDialog(Claim, { onClaimed: (email) => openDialog(VerifyClaimed, { email }) });
}

function VerifyClaimed({ email, onClose }: { email: string; onClose: () => void }) {
  return (
    <VerifyEmail
      email={email}
      onClose={() => {
        onClose();
        // The button that it began with is gone: guests alone have it.
        focusComposer();
      }}
    />
  );
}
