import { Phone } from 'lucide-react';
import { Button } from '#storybook/src/components/ui/button.tsx';

type CallButtonProps = {
  /** Whether somebody is in the call of this conversation, and whether that is the viewer. */
  readonly state: 'idle' | 'going' | 'in';
  /** Who would be called. */
  readonly name: string;
  readonly onClick: () => void;
};

export function CallButton({ state, name, onClick }: CallButtonProps) {
  const confirm = state === 'in' ? undefined : 'Starts a call, where others hear you';
  if (state === 'going') {
    return (
      <Button size="sm" data-agent-confirm={confirm} onClick={() => onClick()} className="mx-1">
        <Phone />
        Join call
      </Button>
    );
  }
  const label = state === 'in' ? 'Show call' : `Call ${name}`;
  return (
    <Button
      variant="ghost"
      size="icon"
      label={label}
      data-agent-confirm={confirm}
      onClick={() => onClick()}
    >
      <Phone />
    </Button>
  );
}
