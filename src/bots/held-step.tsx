import type { ReplyPart } from '#backend/records/bot-reply.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { ApprovalCard } from '#storybook/src/components/app/bot-reply/approval-card.tsx';

type HeldStepProps = {
  messageId: string;
  part: Extract<ReplyPart, { type: 'approval' }>;
  bot: string;
  /** Who decides, as far as the reply tells. */
  waiting?: string | undefined;
  onDecide?: ((key: string, approve: boolean) => Promise<unknown>) | undefined;
};

/** A step that a bot holds until somebody lets it. Only the backend knows who may. */
export function HeldStep({ messageId, part, bot, waiting, onDecide }: HeldStepProps) {
  const { key, type: _, ...step } = part;
  const { data } = useQuery(
    'bots.stepAccess',
    { messageId, key },
    { enabled: step.status === 'pending' },
  );
  return (
    <ApprovalCard
      {...step}
      bot={bot}
      waiting={data ? (data.waitingFor ?? undefined) : waiting}
      onDecide={onDecide && ((approve) => onDecide(key, approve))}
    />
  );
}
