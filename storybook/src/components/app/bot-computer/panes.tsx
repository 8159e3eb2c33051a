/*
 * Two small fillers for a pane: one while its content loads, announced as a status, and one with a
 * title and a text for when there is nothing to show.
 */
import type { ReactNode } from 'react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

export const Loading = () => (
  <p role="status" className="flex items-center gap-2 p-4 text-muted-foreground text-note">
    <QuietSpinner className="size-3.5" />
    Loading
  </p>
);

type NothingProps = {
  readonly icon: ReactNode;
  readonly title: string;
  readonly text: string;
  readonly action?: ReactNode;
};

export const Nothing = ({ icon, title, text, action }: NothingProps) => (
  <EmptyPanel icon={icon} title={title} description={text} action={action} className="h-full" />
);
