import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type Ring = {
  /** The same ring shows once, however often it is told. */
  id: string;
  from: MemberLook;
  onAnswer: () => void;
  onDecline: () => void;
};

/** Somebody calls. It stays until the person decides, or the caller gives up. */
export const ringToast = ({ id, from, onAnswer, onDecline }: Ring) =>
  toast(from.name, {
    id,
    description: 'Incoming call',
    icon: <MemberAvatar member={{ ...from, online: false }} className="size-8" />,
    duration: Number.POSITIVE_INFINITY,
    // It would ring on with no way to answer.
    dismissible: false,
    cancel: { label: 'Decline', onClick: onDecline },
    cancelConfirm: 'Declines the call, and the caller hears of it',
    action: { label: 'Answer', onClick: onAnswer },
    actionConfirm: 'Answers the call, where others hear you',
    actionClassName:
      'bg-success text-success-foreground hover:bg-success-hover active:bg-success-hover',
  });
