/*
 * Shows a bot's model in its card: as a picker for those who may edit it, as plain text for
 * others. Nothing shows until the catalog of models has loaded.
 */
import type { RoomBot } from '#backend/records/bot.ts';
import { BotRoutingSettings } from '#src/bots/models/bot-routing-settings.tsx';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { BotModelLabel } from '#storybook/src/components/app/model-picker/model-labels.tsx';
import { ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';

/** What a bot runs on, in its card. */
export function ModelSection({ bot }: { bot: RoomBot }) {
  const { data: catalog } = useQuery('bots.models');
  if (!catalog) return null;
  if (bot.canEditModel) return <BotRoutingSettings bot={bot} models={catalog.models} />;
  // A model missing from the catalog is shown by its bare id, and a bot without a model as routed
  // automatically.
  const model = catalog.models.find(({ id }) => id === bot.model);
  return (
    <ProfileSection label="Model">
      {model ? <BotModelLabel model={model} /> : (bot.model ?? 'Automatic routing')}
    </ProfileSection>
  );
}
