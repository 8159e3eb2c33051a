/*
 * Picks one of three empty panels: filters that match nothing, a project without tickets for
 * somebody who can only look, or the same with a button to make the first one.
 */
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

type NoTicketsProps = {
  /** There are some, but none that fits. */
  any: boolean;
  canEdit: boolean;
  onClear: () => void;
  /**
   * Gets the pressed button, so that the caller knows where the dialog was opened from.
   */
  onNew: (opener: HTMLElement) => void;
};

export function NoTickets({ any, canEdit, onClear, onNew }: NoTicketsProps) {
  // Comes before the check of `canEdit`, because viewers can clear their filters too.
  if (any) {
    return (
      <EmptyPanel
        title="No matching tickets"
        description="Try other words or clear the filters."
        action={
          <Button variant="outline" size="sm" onClick={onClear}>
            Clear filters
          </Button>
        }
      />
    );
  }
  if (!canEdit) return <EmptyPanel title="No tickets yet" description="Tickets show up here." />;
  return (
    <EmptyPanel
      title="No tickets yet"
      description="Make a ticket for a piece of work, or ask the coordinator to plan it."
      action={
        <Button variant="outline" size="sm" onClick={({ currentTarget }) => onNew(currentTarget)}>
          Make the first ticket
        </Button>
      }
    />
  );
}
