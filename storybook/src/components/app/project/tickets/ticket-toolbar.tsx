/*
 * Draws the controls that narrow tickets by status, assignee and tag, and a button that clears
 * them. No state is kept here: the filters come in from the parent, a press sends a complete new
 * filter object out through onChange, and the controls change only once the parent passes that
 * object back in. The same dropdown serves all three lists, each time writing to a different field
 * and spreading the others through untouched.
 */
import { ChevronDown, FilterX } from 'lucide-react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { emptyTicketFilters, type TicketFilters } from '#storybook/src/lib/tickets/filter.ts';

/**
 * The id is what goes into the filters and what a choice is compared by; the name is only shown.
 */
export type FilterOption = { readonly id: string; readonly name: string };

type ProjectTicketToolbarProps = {
  readonly filters: TicketFilters;
  /**
   * Gets the whole filter object, not a change to it, so the caller can put it in place of the old
   * one.
   */
  readonly onChange: (filters: TicketFilters) => void;
  readonly statuses: readonly FilterOption[];
  readonly owners: readonly FilterOption[];
  /**
   * With none, the tag dropdown is left out, while the other two stay even when they have no
   * options.
   */
  readonly tags: readonly FilterOption[];
};

/** Narrows a list of tickets down. */
export function ProjectTicketToolbar({
  filters,
  onChange,
  statuses,
  owners,
  tags,
}: ProjectTicketToolbarProps) {
  const { text, status, owner } = filters;
  // The text counts too, although no field for it is drawn here: with a search text alone, the
  // clear button still shows.
  const isSet = !!text || [status, owner, filters.tags].some((list) => list.length > 0);
  return (
    <fieldset
      aria-label="Filter tickets"
      className="flex min-w-0 shrink-0 flex-wrap items-center gap-1.5 ps-4.5 pe-2 pt-2"
    >
      <TicketMulti
        label="Status"
        values={status}
        options={statuses}
        onChange={(next) => onChange({ ...filters, status: next })}
      />
      <TicketMulti
        label="Assignee"
        values={owner}
        options={owners}
        onChange={(next) => onChange({ ...filters, owner: next })}
      />
      {tags.length > 0 && (
        <TicketMulti
          label="Tags"
          values={filters.tags}
          options={tags}
          onChange={(next) => onChange({ ...filters, tags: next })}
        />
      )}
      {isSet && (
        <Button
          variant="ghost"
          size="icon-sm"
          label="Clear filters"
          onClick={() => onChange(emptyTicketFilters)}
        >
          <FilterX />
        </Button>
      )}
    </fieldset>
  );
}

type TicketMultiProps = {
  readonly label: string;
  /** In the order in which they were chosen. */
  readonly values: readonly string[];
  /**
   * Drawn in the order given, whatever the order of the chosen values.
   */
  readonly options: readonly FilterOption[];
  readonly onChange: (values: string[]) => void;
};

function TicketMulti({ label, values, options, onChange }: TicketMultiProps) {
  const count = values.length;
  // Taking the id out before it is perhaps added again keeps it from standing twice. With a and b
  // chosen, checking c gives a, b, c; unchecking a then gives b, c.
  const others = (id: string) => values.filter((each) => each !== id);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={count ? `${label}: ${count} selected` : label}
        render={<Button variant="outline" size="sm" />}
        className="font-normal"
      >
        {label}
        {count > 0 && <b className="font-semibold">{count}</b>}
        {count > 1 && <span className="text-muted-foreground">· any</span>}
        <ChevronDown aria-hidden="true" className="size-3.25 text-muted-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="start"
        className="max-h-[min(18rem,var(--available-height))] max-w-[calc(100vw-2rem)]"
      >
        <DropdownMenuGroup>
          <DropdownMenuLabel>{label} · match any</DropdownMenuLabel>
          {options.map(({ id, name }) => (
            <DropdownMenuCheckboxItem
              key={id}
              checked={values.includes(id)}
              onCheckedChange={(checked) => onChange([...others(id), ...(checked ? [id] : [])])}
            >
              {name}
            </DropdownMenuCheckboxItem>
          ))}
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
