import { Unplug } from 'lucide-react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';

/** Where a policy or a switch keeps Chromium from running our own. */
export const NoExtensions = () => (
  <div role="alert" className="flex h-full">
    <EmptyPanel
      icon={<Unplug />}
      title={<h1>Plenora can't sign you in</h1>}
      description="It needs an extension of its own, and the Chromium on this computer runs none. Allow extensions there, or name another Chromium in PLENORA_CHROMIUM. Then start Plenora again."
    />
  </div>
);
