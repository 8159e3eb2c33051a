/** The one window in which every setting lives. Whoever opens it decides which pages there are. */
import type { ComponentType, ReactNode } from 'react';
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import {
  findEntries,
  type SettingsEntry,
} from '#storybook/src/components/app/settings/find-entries.ts';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import {
  Sidebar,
  SidebarContent,
  SidebarGroup,
  SidebarGroupLabel,
  SidebarMenu,
  SidebarMenuButton,
  SidebarMenuItem,
} from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { SidebarProvider } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { holdFocus } from '#storybook/src/lib/hold-focus.ts';
import { Button } from '#weftkit/bindings/button.tsx';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';

export type SettingsPage = {
  readonly id: string;
  readonly label: string;
  readonly icon: ComponentType<{ className?: string }>;
  /** The heading it stands under. */
  readonly group?: string | undefined;
  readonly wide?: boolean | undefined;
  /** Stands behind its label, and tells that something waits there. */
  readonly Mark?: ComponentType | undefined;
};

type SettingsLayoutProps = {
  readonly pages: readonly SettingsPage[];
  /** The id of the open page. */
  readonly active: string;
  readonly onSelect: (page: string, anchor?: string) => void;
  readonly entries?: readonly SettingsEntry[] | undefined;
  /** The row that the page opens at. */
  readonly anchor?: string | undefined;
  /** What is open on the page in place of its sections. It begins at its top. */
  readonly detail?: string | undefined;
  /** Stands before a group's heading. */
  readonly groupMarks?: Readonly<Record<string, ReactNode>> | undefined;
  readonly children: ReactNode;
};

type SettingsDialogProps = SettingsLayoutProps & {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
};

export const SettingsDialog = ({ open, onOpenChange, ...layout }: SettingsDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent
      size="workspace"
      initialFocus="[aria-current=page]"
      className="bg-sidebar md:max-h-195 md:max-w-280"
    >
      <DialogTitle className="sr-only">Settings</DialogTitle>
      <DialogDescription className="sr-only">
        Your settings, your bots and the server you're in.
      </DialogDescription>
      <SettingsLayout {...layout} />
    </DialogContent>
  </Dialog>
);

export function SettingsLayout({
  pages,
  active,
  onSelect,
  entries,
  anchor,
  detail,
  groupMarks = {},
  children,
}: SettingsLayoutProps) {
  const [search, setSearch] = useState('');
  const query = search.trim();
  const searching = !!entries && !!query;
  const hits = searching
    ? findEntries(entries, query).filter(({ page }) => pages.some(({ id }) => id === page))
    : [];
  const groups = groupPages(pages);
  const page = pages.find(({ id }) => id === active);

  const box = useRef<HTMLDivElement>(null);
  const shown = useRef(active);
  useEffect(() => {
    if (shown.current === active) return;
    shown.current = active;
    // Somebody else took the right to the page away: one goes on from the next one's name.
    if (anchor === undefined && focusIsLost()) nameOfPage(box.current)?.focus();
  }, [active, anchor]);
  const nameHere = () => nameOfPage(box.current);

  function choose(id: string, at?: string) {
    setSearch('');
    onSelect(id, at);
  }

  return (
    <SidebarProvider>
      <div ref={box} className="@container/dialog flex size-full min-h-0 p-1.5">
        <Sidebar
          role="navigation"
          aria-label="Settings"
          collapsible="none"
          className="w-58 ps-0.5 pe-1.5 pt-2 @max-[40rem]/dialog:hidden"
        >
          {entries && (
            <SearchField
              label="Search settings"
              value={search}
              onValueChange={setSearch}
              onKeyDown={({ key }) => {
                if (key === 'Enter' && hits[0]) choose(hits[0].page, hits[0].anchor);
              }}
              className="mx-1 mb-2"
            />
          )}
          <SidebarContent>
            {groups.map(({ name, pages: members }) => (
              <SidebarGroup key={name}>
                {name && (
                  <SidebarGroupLabel>
                    {groupMarks[name]}
                    <span dir="auto" className="truncate">
                      {name}
                    </span>
                  </SidebarGroupLabel>
                )}
                <SidebarMenu>
                  {members.map(({ id, label, icon: Icon, Mark }) => (
                    <SidebarMenuItem key={id}>
                      <SidebarMenuButton
                        isActive={!searching && id === active}
                        onClick={() => choose(id)}
                        className="h-7.5"
                        render={<Button />}
                      >
                        <Icon />
                        <span>{label}</span>
                        {Mark && <Mark />}
                      </SidebarMenuButton>
                    </SidebarMenuItem>
                  ))}
                </SidebarMenu>
              </SidebarGroup>
            ))}
          </SidebarContent>
        </Sidebar>
        {/* Rows go by the room that their page has, with the list beside it or without. */}
        <div className="@container/settings flex min-w-0 flex-1 flex-col overflow-hidden rounded-lg bg-background shadow-sheet">
          <PagePicker groups={groups} active={searching ? '' : active} onPick={choose} />
          {searching ? (
            <Panel key="results" title="Results" rest={nameHere}>
              <Results query={query} hits={hits} pages={pages} onPick={choose} />
            </Panel>
          ) : (
            <Panel
              key={`${active}/${anchor}/${detail}`}
              title={page?.label}
              wide={page?.wide}
              anchor={anchor}
              rest={nameHere}
            >
              {children}
            </Panel>
          )}
        </div>
      </div>
    </SidebarProvider>
  );
}

const PAGE_NAMES = '[aria-current=page], [aria-label="Settings page"]';

/** The open page as it is named in the list, or beside it where that has no room. */
function nameOfPage(box: HTMLElement | null): HTMLElement | undefined {
  const names = box?.querySelectorAll<HTMLElement>(PAGE_NAMES) ?? [];
  return [...names].find((name) => name.checkVisibility());
}

type Group = { name: string; pages: SettingsPage[] };

function groupPages(pages: readonly SettingsPage[]): Group[] {
  const groups = new Map<string, SettingsPage[]>();
  for (const page of pages) {
    const name = page.group ?? '';
    groups.set(name, [...(groups.get(name) ?? []), page]);
  }
  return [...groups].map(([name, members]) => ({ name, pages: members }));
}

type PagePickerProps = { groups: Group[]; active: string; onPick: (page: string) => void };

/** Takes the place of the list where there is no room for one. */
const PagePicker = ({ groups, active, onPick }: PagePickerProps) => (
  <div className="hidden shrink-0 pt-3 ps-4 pe-14 @max-[40rem]/dialog:block">
    <Select value={active} onValueChange={(id) => id && onPick(id)}>
      <SelectTrigger aria-label="Settings page">
        {/* The window may have become narrow during a search. */}
        <SelectValue placeholder="Results" />
      </SelectTrigger>
      <SelectContent position="popper">
        {groups.map(({ name, pages }) => (
          <SelectGroup key={name}>
            {name && <SelectLabel>{name}</SelectLabel>}
            {pages.map(({ id, label }) => (
              <SelectItem key={id} value={id}>
                {label}
              </SelectItem>
            ))}
          </SelectGroup>
        ))}
      </SelectContent>
    </Select>
  </div>
);

type PanelProps = {
  title: string | undefined;
  wide?: boolean | undefined;
  anchor?: string | undefined;
  /** What takes the focus once nothing in here can. */
  rest: () => HTMLElement | undefined;
  children: ReactNode;
};

function Panel({ title, wide, anchor, rest, children }: PanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const heading = useId();
  useEffect(() => {
    if (panel.current && anchor !== undefined) return landWhenThere(panel.current, anchor);
  }, [anchor]);
  const takesRest = useEffectEvent(rest);
  useEffect(() => holdFocus(panel.current, takesRest), []);
  return (
    <div
      ref={panel}
      className="fade-below min-h-0 flex-1 overflow-y-auto overscroll-contain [scrollbar-gutter:stable_both-edges]"
    >
      <section
        aria-labelledby={title === undefined ? undefined : heading}
        className={cn(
          'mx-auto w-full px-4 pt-7.5 pb-8 transition-[opacity,translate] duration-move starting:opacity-0 motion-safe:starting:translate-y-1 @max-[40rem]/dialog:pt-5',
          wide ? 'max-w-5xl' : 'max-w-164',
        )}
      >
        {title !== undefined && (
          <h3
            id={heading}
            className="wrap-anywhere mb-4.5 font-semibold text-heading @min-[40rem]/dialog:pe-10"
          >
            {title}
          </h3>
        )}
        <div className="flex flex-col gap-6.5">{children}</div>
      </section>
    </div>
  );
}

/** The row may stand in something that still loads. Whoever goes on meanwhile isn't taken back. */
function landWhenThere(panel: HTMLElement, anchor: string): () => void {
  const waiting = new AbortController();
  const { signal } = waiting;
  const look = () => {
    if (landOn(panel, anchor)) waiting.abort();
  };
  const observer = new MutationObserver(look);
  signal.addEventListener('abort', () => observer.disconnect());
  // The Enter that led here is still on its way up, and would count as going on.
  const options = { signal, capture: true, passive: true };
  for (const sign of ['pointerdown', 'keydown', 'wheel']) {
    panel.ownerDocument.addEventListener(sign, () => waiting.abort(), options);
  }
  observer.observe(panel, { childList: true, subtree: true, attributeFilter: ['style'] });
  look();
  return () => waiting.abort();
}

/** Scrolls the panel alone: what lies around it may not move. Tells whether the row is there. */
function landOn(panel: HTMLElement, anchor: string): boolean {
  const row = panel.querySelector<HTMLElement>(`[data-setting="${CSS.escape(anchor)}"]`);
  // Rows of a long list are hidden until their height is known.
  if (!row?.checkVisibility({ visibilityProperty: true })) return false;
  const box = row.getBoundingClientRect();
  const view = panel.getBoundingClientRect();
  // In the middle, but never past the beginning of a long section.
  panel.scrollTop += box.top - view.top - Math.max(0, (view.height - box.height) / 2);
  row.dataset.landed = '';
  // It was on the hit, which is gone.
  if (document.activeElement === document.body) {
    const next = row.matches('[tabindex]')
      ? row
      : row.querySelector<HTMLElement>('button, input, textarea');
    next?.focus({ preventScroll: true });
  }
  return true;
}

type ResultsProps = {
  query: string;
  hits: readonly SettingsEntry[];
  pages: readonly SettingsPage[];
  onPick: (page: string, anchor: string) => void;
};

function Results({ query, hits, pages, onPick }: ResultsProps) {
  if (!hits.length) {
    return (
      <p role="status" className="wrap-anywhere text-muted-foreground">
        Nothing for "{query}". Try another word.
      </p>
    );
  }
  return (
    <ul className="-mx-3 flex flex-col">
      {hits.map(({ page, anchor, label }) => (
        <li key={`${page}/${anchor}/${label}`}>
          <button
            type="button"
            onClick={() => onPick(page, anchor)}
            className="flex w-full flex-col rounded-md px-3 py-2 text-start transition-colors hover:bg-accent active:bg-accent-strong"
          >
            <span className="font-medium">{label}</span>
            <span className="text-muted-foreground text-note">
              {pages.find(({ id }) => id === page)?.label}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}
