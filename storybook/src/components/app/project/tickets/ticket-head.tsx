/** What stands at the head of a project's panel while its tickets show. */
import { ChevronRight, List, ListFilter, Plus, SquareKanban } from 'lucide-react';
import { ProjectHeaderSearch } from '#storybook/src/components/app/project/project-header-search.tsx';
import { ProjectViewToggle } from '#storybook/src/components/app/project/project-view-toggle.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { hasFilters, type TicketFilters } from '#storybook/src/lib/tickets/filter.ts';

type ListActionsProps = {
  filters: TicketFilters;
  /**
   * Takes the whole set of filters. The search field spreads the present ones and replaces `text`,
   * so typing doesn't reset the others.
   */
  setFilters: (filters: TicketFilters) => void;
  /**
   * Whether the filter controls are open. The button also looks pressed when they are closed but a
   * filter is set, so that a shortened list explains itself.
   */
  filtering: boolean;
  setFiltering: (open: boolean) => void;
  view: 'list' | 'board';
  setView: (view: 'list' | 'board') => void;
  /**
   * Undefined leaves the button out. Otherwise it gets the pressed button itself, so the caller
   * knows which element opened the form.
   */
  onNew: ((opener: HTMLElement) => void) | undefined;
};

/**
 * All state lives with the caller: each control shows the value it is given and reports the next
 * one through its setter.
 */
export const ListActions = ({
  filters,
  setFilters,
  filtering,
  setFiltering,
  view,
  setView,
  onNew,
}: ListActionsProps) => (
  <>
    <ProjectHeaderSearch
      label="Search tickets"
      value={filters.text}
      onChange={(text) => setFilters({ ...filters, text })}
      // There is more beside it than in the other views.
      className="@max-[40rem]/head:basis-7"
    />
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label="Filter tickets"
      title="Filter"
      aria-pressed={filtering || hasFilters(filters)}
      onClick={() => setFiltering(!filtering)}
    >
      <ListFilter />
    </Button>
    <ProjectViewToggle
      label="Ticket views"
      value={view}
      options={[
        { value: 'list', label: 'List view', icon: <List /> },
        { value: 'board', label: 'Board view', icon: <SquareKanban /> },
      ]}
      onChange={setView}
    />
    {onNew && (
      <Button
        variant="ghost"
        size="icon-sm"
        data-new-ticket=""
        label="New ticket"
        onClick={({ currentTarget }) => onNew(currentTarget)}
      >
        <Plus />
      </Button>
    )}
  </>
);

/**
 * The `tabIndex` of -1 lets code move focus to the heading without making it a stop for the Tab
 * key. Without `current` only the "Tickets" button is left, with no arrow after it. The arrow is
 * turned around in right-to-left text.
 */
export const Trail = ({ current, onBack }: { current: string | undefined; onBack: () => void }) => (
  <h2 tabIndex={-1} className="-ms-2.5 flex min-w-0 items-center gap-1 text-body">
    <Button variant="ghost" size="sm" onClick={onBack} className="text-muted-foreground">
      Tickets
    </Button>
    {current && (
      <>
        <ChevronRight
          aria-hidden="true"
          className="size-3.5 text-muted-foreground rtl:rotate-180"
        />
        <span className="truncate ps-1.5 font-semibold tabular-nums">{current}</span>
      </>
    )}
  </h2>
);
