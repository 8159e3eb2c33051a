import type { RoomBot } from '#backend/records/bot.ts';
import { projectConnectors } from '#src/connectors/project-connectors.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { ConnectorsSection } from '#storybook/src/components/app/project-connectors/connectors-section.tsx';

/** On the card of a bot, for whoever may change it. */
export function BotConnectors({ bot: { id, canEditModel } }: { bot: RoomBot }) {
  const { data: attached } = useQuery(
    'environments.attached',
    { target: `user:${id}` },
    { enabled: canEditModel },
  );
  return attached ? <SignIns environmentId={attached.id} /> : null;
}

/** The connectors of an environment, to sign in to and nothing else. */
export function SignIns({ environmentId }: { environmentId: string }) {
  const { data, refetch } = useQuery('connectors.list', { environmentId });
  if (!data?.connectors.length) return null;
  return (
    <ConnectorsSection
      fixed
      disabled={!data.canEdit}
      connectors={projectConnectors({ environmentId, items: data.connectors, refresh: refetch })}
    />
  );
}
