/*
 * Shows a search field above a grid of icons and reports the one that is picked. The query lives
 * here and narrows the names at each render; the chosen icon and colour come from the caller.
 * Focus starts in the field, and `reach` carries the keyboard from there into the grid. All cells
 * share one tooltip, which shows the title that the hovered cell passes as its payload.
 */
import { SearchIcon } from 'lucide-react';
import { type KeyboardEvent, useRef, useState } from 'react';
import { MARK_ICON_COMPONENTS } from '#storybook/src/components/app/mark-picker/mark-icon-components.ts';
import { markTint } from '#storybook/src/components/app/mark-picker/mark-tint.ts';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
} from '#storybook/src/components/ui/input-group.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#storybook/src/components/ui/tooltip.tsx';
import {
  type Mark,
  type MarkIconName,
  markLabel,
  markTitle,
  searchMarkIcons,
} from '#storybook/src/lib/marks.ts';
import { Listbox, ListboxItem } from '#weftkit/bindings/listbox.tsx';

type IconGridProps = Mark & {
  /** While it closes, it forgets what was searched for. */
  open: boolean;
  /**
   * Null takes the icon away.
   */
  onPick: (icon: string | null) => void;
};

/**
 * `group` lets the icon inside grow when the pointer is anywhere on the cell, not just on the
 * drawing.
 */
const CELL =
  'group grid aspect-square place-items-center rounded-row text-muted-foreground outline-hidden hover:bg-accent focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset motion-safe:active:scale-90 data-highlighted:bg-accent data-selected:bg-accent-strong data-selected:text-foreground';

/** All icons, or those that a few letters lead to. */
export function IconGrid({ open, icon, color, onPick }: IconGridProps) {
  const [query, setQuery] = useState('');
  // Set while rendering, so React starts this render over before anything with the old query is
  // shown. The check for `query` ends it: without that, each render while closed would ask for
  // another.
  if (!open && query) setQuery('');
  // Sits on the scrolling box, which is there even when no icon matches and the listbox is gone.
  const grid = useRef<HTMLDivElement>(null);
  const names = searchMarkIcons(query);

  // Lets somebody type and then go on without the mouse: the down arrow moves into the grid, and
  // Enter picks the first match straight away while focus stays in the field.
  function reach(event: KeyboardEvent) {
    const first = grid.current?.querySelector<HTMLElement>('[role=option]');
    // With no match there is nothing to reach. During composition, Enter confirms the text of an
    // input method and must not pick an icon.
    if (!first || event.nativeEvent.isComposing) return;
    // A click takes the same path as a pointer press, through the listbox to `onPick`. Other keys
    // leave before `preventDefault`, so typing goes on as usual.
    if (event.key === 'ArrowDown') first.focus();
    else if (event.key === 'Enter') first.click();
    else return;
    // Keeps the browser from also acting on a key that has been used here, such as scrolling on
    // the arrow.
    event.preventDefault();
  }

  return (
    <>
      <InputGroup className="rounded-none bg-transparent px-3.5 py-1 inset-ring-0 has-[input:focus-visible]:inset-ring-0 has-[input:focus-visible]:ring-0">
        <InputGroupAddon>
          <SearchIcon />
        </InputGroupAddon>
        <InputGroupInput
          autoFocus
          aria-label="Search icons"
          placeholder="Search icons"
          value={query}
          onValueChange={setQuery}
          onKeyDown={reach}
        />
      </InputGroup>
      <div
        ref={grid}
        className="h-60 overflow-y-auto overscroll-contain border-border border-t p-1.5"
      >
        {names.length ? (
          <Tooltip delay={400}>
            <Listbox
              aria-label="Icons"
              orientation="horizontal"
              activation="manual"
              value={icon ?? null}
              onValueChange={onPick}
              className="grid grid-cols-8 gap-0.5"
            >
              {names.map((name) => (
                <Cell key={name} name={name} tint={name === icon ? markTint(color) : undefined} />
              ))}
            </Listbox>
            <TooltipContent>{({ payload }) => String(payload)}</TooltipContent>
          </Tooltip>
        ) : (
          <p className="grid h-full place-items-center px-4 text-center text-muted-foreground wrap-anywhere">
            No icons match “{query.trim()}”
          </p>
        )}
      </div>
    </>
  );
}

/**
 * `tint` comes with the chosen icon alone; the others take the muted colour of the cell.
 */
function Cell({ name, tint }: { name: MarkIconName; tint: string | undefined }) {
  const Icon = MARK_ICON_COMPONENTS[name];
  // Serves as both the tooltip text and the accessible name, so the two agree.
  const title = markTitle(name);
  return (
    <TooltipTrigger
      payload={title}
      render={
        <ListboxItem value={name} label={markLabel(name)} aria-label={title} className={CELL}>
          <Icon
            aria-hidden="true"
            className={`size-4.5 transition-transform motion-safe:group-hover:scale-110 ${tint ?? ''}`}
          />
        </ListboxItem>
      }
    />
  );
}
