import { leaveAccount, NOT_SIGNED_OUT } from '#src/account/leave.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

type LeaveGuestProps = {
  /** What the person pressed. */
  action: 'Sign in' | 'Sign out';
  onClose: () => void;
};

/** There is no way back to a guest's account, so it is asked before. */
export const LeaveGuest = ({ action, onClose }: LeaveGuestProps) => (
  <ConfirmDialog
    title={action === 'Sign in' ? 'Sign in to another account?' : 'Sign out for good?'}
    description="This guest account and its servers stay behind, and you can't get back to them. To keep them, create an account instead."
    action={action}
    onConfirm={async () => {
      if (!(await leaveAccount({ isGuest: true }))) toast.error(NOT_SIGNED_OUT);
    }}
    onClose={onClose}
  />
);
