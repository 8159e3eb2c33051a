/*
 * A button with a popover in which the model of a thread's bot is chosen. The popover's content
 * asks the backend for the models and then shows the routing settings, a line with a retry, or a
 * loading text. Saving is reported to the caller through onSaved.
 */
import { Cpu } from 'lucide-react';
import type { ProjectBot } from '#backend/records/project.ts';
import { BotRoutingSettings } from '#src/bots/models/bot-routing-settings.tsx';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';

type ThreadModelProps = {
  /** The one that works in the thread. */
  bot: Pick<ProjectBot, 'id' | 'name' | 'model'>;
  /**
   * Passed on unchanged to the routing settings; nothing is refetched here, so the caller brings
   * its own view up to date.
   */
  onSaved: () => void;
};

export const ThreadModel = (props: ThreadModelProps) => (
  <Popover>
    <PopoverTrigger render={<Button variant="ghost" size="icon" label="Thread model" />}>
      <Cpu />
    </PopoverTrigger>
    <PopoverContent align="end" aria-label="Thread model" className="w-80">
      <Settings {...props} />
    </PopoverContent>
  </Popover>
);

/**
 * The query lives in the content and not beside the trigger, so it belongs to what the popover
 * shows.
 */
function Settings({ bot, onSaved }: ThreadModelProps) {
  const models = useQuery('bots.models');
  const { failed, ...retry } = useRetry(models);
  // Data is checked before failure: models that are already here stay usable even if a later fetch
  // fails.
  if (models.data) {
    return <BotRoutingSettings bot={bot} models={models.data.models} onSaved={onSaved} />;
  }
  if (failed) return <LoadFailedLine what="the models" {...retry} />;
  return (
    <p role="status" className="text-muted-foreground">
      Loading models…
    </p>
  );
}
