/*
 * Fills its container with an error message and a reload button. What reloading means is up to the
 * caller: onReload is called without the click event, and nothing is reset here.
 */
import { CircleAlert } from 'lucide-react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

export const AppError = ({ onReload }: { onReload: () => void }) => (
  <div role="alert" className="flex h-full">
    <EmptyPanel
      icon={<CircleAlert />}
      title={<h1>Something went wrong</h1>}
      description="Plenora hit a problem showing this. Reloading usually fixes it, and your messages are safe."
      action={
        <Button size="lg" onClick={() => onReload()}>
          Reload
        </Button>
      }
    />
  </div>
);
