/*
 * Renders one page of search hits, with a header that sums up the search and a pager below. The
 * state lives with the caller: results, failed and page come in as props, and jumping, paging,
 * retrying and closing go back out through callbacks. focusFirstResult works on the rendered DOM
 * instead, and finds its target through the search-hits slot, so that attribute has to stay on the
 * list for the keyboard shortcut to land anywhere.
 */
import { ChevronLeft, ChevronRight, SearchX, X } from 'lucide-react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { PaneHeader, PaneHeaderTitle } from '#storybook/src/components/app/frame/pane-header.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import {
  MessageCard,
  type MessageCardContent,
} from '#storybook/src/components/app/panels/message-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Kbd } from '#storybook/src/components/ui/kbd.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';

/**
 * The header prints total, while the cards come from hits. A total of 0 is what brings up the
 * empty panel, not an empty hits array.
 */
type Found = {
  total: number;
  hits: readonly (MessageCardContent & { id: string })[];
};

type SearchResultsPanelProps = {
  /** Those of the page. Absent until they have come; null for a place that can't be searched. */
  results: Found | null | undefined;
  /** Counted from 0. */
  page: number;
  /** As many as are known while the page loads: whoever turns several at once needs the buttons. */
  pages: number;
  /** Those to mark. */
  words: readonly string[];
  /**
   * Adds the retry line above the list and holds back the skeletons. Hits that are still passed in
   * stay visible below it.
   */
  failed: boolean;
  retrying: boolean;
  onRetry: () => void;
  onJump: (id: string) => void;
  /**
   * Gets the page to go to, counted from 0 like page itself.
   */
  onPage: (page: number) => void;
  onClose: () => void;
};

/** Many stops of Tab lie between the field and what it found. */
export const focusFirstResult = () =>
  document.querySelector<HTMLElement>('[data-slot=search-hits] button')?.focus();

export function SearchResultsPanel({
  results,
  page,
  pages,
  words,
  failed,
  retrying,
  onRetry,
  onJump,
  onPage,
  onClose,
}: SearchResultsPanelProps) {
  // The body follows results: undefined without a failure gives three skeletons, null leaves the
  // list empty so that the title alone explains it, and a total of 0 gives the empty panel.
  return (
    <section aria-label="Search results" className="flex min-h-0 flex-1 flex-col">
      <PaneHeader>
        <PaneHeaderTitle aria-live="polite" className="flex-1">
          {titleOf(results, failed)}
        </PaneHeaderTitle>
        <Button variant="ghost" size="icon" label="Close search" onClick={onClose}>
          <X className="size-4.5" />
        </Button>
      </PaneHeader>
      <div
        // Each page begins at its top.
        key={page}
        data-slot="search-hits"
        className="flex min-h-0 flex-1 flex-col gap-1.5 overflow-y-auto overscroll-contain p-2"
      >
        {failed && (
          <LoadFailedLine
            what="search results"
            retrying={retrying}
            onRetry={onRetry}
            className="px-2 py-1"
          />
        )}
        {results === undefined &&
          !failed &&
          ['one', 'two', 'three'].map((card) => (
            <Skeleton key={card} className="h-20 rounded-lg" />
          ))}
        {results?.total === 0 && <NothingFound />}
        {results?.hits.map(({ id, ...hit }, index) => (
          <MessageCard key={id} {...hit} words={words} index={index} onClick={() => onJump(id)} />
        ))}
      </div>
      {pages > 1 && <Pages page={page} pages={pages} onPage={onPage} />}
    </section>
  );
}

/**
 * Null has to be tested first, since the falsy check after it would take it for a search still
 * running. A total of 1 gives "1 result", 0 gives "0 results".
 */
function titleOf(results: Found | null | undefined, failed: boolean) {
  if (results === null) return "Can't search here";
  if (!results) return failed ? 'Search unavailable' : 'Searching…';
  return `${results.total} ${results.total === 1 ? 'result' : 'results'}`;
}

const NothingFound = () => (
  <EmptyPanel
    icon={<SearchX />}
    title="No results"
    description={
      <>
        Try other words, or filters like <Kbd>from:</Kbd> <Kbd>in:</Kbd> <Kbd>has:file</Kbd> and{' '}
        <Kbd>during:today</Kbd>.
      </>
    }
  />
);

type PagesProps = Pick<SearchResultsPanelProps, 'page' | 'pages' | 'onPage'>;

/**
 * Shown from two pages up. With page 2 of pages 3 it reads "Page 3 of 3" and Next is disabled, as
 * 2 >= 3 - 1. A disabled button can still hold the focus, so reaching either end doesn't drop it.
 */
const Pages = ({ page, pages, onPage }: PagesProps) => (
  <footer className="flex shrink-0 items-center justify-center gap-2 border-t p-2 text-muted-foreground text-note tabular-nums">
    <Button
      variant="ghost"
      size="icon-sm"
      label="Previous page"
      disabled={page === 0}
      focusableWhenDisabled
      onClick={() => onPage(page - 1)}
    >
      <ChevronLeft className="rtl:rotate-180" />
    </Button>
    Page {page + 1} of {pages}
    <Button
      variant="ghost"
      size="icon-sm"
      label="Next page"
      disabled={page >= pages - 1}
      focusableWhenDisabled
      onClick={() => onPage(page + 1)}
    >
      <ChevronRight className="rtl:rotate-180" />
    </Button>
  </footer>
);
