/*
 * Draws a project's library: search, sorting and filter in the header, then the files on their
 * way, the rows and a button for more. `useLibrary` supplies the rows together with the state that
 * narrows them, and `useAddFiles` the adding; the drop area and both file buttons hand their files
 * to the same `add`. One chain of conditions picks the body, and its order matters: failure,
 * loading, rows, no match, empty.
 */
import { FolderOpen, ListFilter, Plus } from 'lucide-react';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { useFileDrop } from '#src/lib/use-file-drop.ts';
import { FileRows } from '#src/projects/files/file-rows.tsx';
import { useAddFiles } from '#src/projects/files/use-add-files.ts';
import {
  type LibrarySort,
  type LibrarySource,
  useLibrary,
} from '#src/projects/files/use-library.ts';
import { useProject } from '#src/projects/use-project.ts';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { ProjectFilesAdding } from '#storybook/src/components/app/project/files/project-files-adding.tsx';
import { ProjectEmpty } from '#storybook/src/components/app/project/project-empty.tsx';
import { ProjectHeaderSearch } from '#storybook/src/components/app/project/project-header-search.tsx';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * A record over the whole type, so a new sort order without a label fails to compile. The menu
 * lists the entries in the order written here.
 */
const SORTS: Record<LibrarySort, string> = { newest: 'Newest', name: 'Name', size: 'Size' };
/**
 * The keys are the values the library filters by, and only the labels are meant for reading:
 * `person` shows as "People".
 */
const SOURCES: Record<LibrarySource, string> = { all: 'Anyone', person: 'People', bot: 'Bots' };

/** Everything that was shared in a project, and a place to drop more of it. */
export function ProjectFiles({ groupId }: { groupId: string }) {
  // False while the project's data is still missing as well as before it is initialized. The
  // library and the drop area both get it, the header's controls are drawn only when it is true,
  // and it picks the text shown while there are no rows.
  const ready = useProject(groupId, ({ data }) => !!data?.initialized);
  const library = useLibrary(groupId, ready);
  const { adding, add } = useAddFiles(groupId);
  const { active, area } = useFileDrop(add, ready);
  const { shown, failed, isNarrowed, retry } = library;
  // Hands over the same refetch that "Try again" runs. A failure while rows are shown draws no
  // alert, since that branch also needs `shown` to be missing, so the person keeps the list.
  useKeepTrying(failed, () => void retry.refetch());

  // With 50 files loaded and more to come this is "50+". Without more, the plain number is passed
  // on below, and before the first load there is no count.
  const count = shown && `${shown.files.length}${shown.more ? '+' : ''}`;
  return (
    <section
      {...area}
      tabIndex={-1}
      aria-label="Project library"
      className={cn('@container/files rounded-xl outline-hidden', active && 'ring-2 ring-ring')}
    >
      <ProjectSection
        prominent
        icon={<FolderOpen />}
        label="Shared files"
        description="Files added here or shared in this project’s chats."
        count={shown?.more ? count : shown?.files.length}
        action={ready && <Actions {...library} busy={adding.length > 0} onAdd={add} />}
      >
        <ProjectFilesAdding files={adding} />
        {failed && !shown ? (
          <p role="alert" className="px-4 py-2 text-note">
            Couldn’t load the files.{' '}
            <Button variant="link" size="sm" onClick={() => void retry.refetch()}>
              Try again
            </Button>
          </p>
        ) : !shown ? (
          <Line>{ready ? 'Loading files…' : 'Files show up here once the project is on.'}</Line>
        ) : shown.files.length ? (
          <FileRows groupId={groupId} rows={shown.files} />
        ) : isNarrowed ? (
          <Line>No files match.</Line>
        ) : (
          !adding.length && (
            <ProjectEmpty
              active={active}
              title={active ? 'Drop to add' : 'No shared files yet'}
              description="Drop files here, or share one in chat."
              action={
                <FileButton variant="outline" size="sm" multiple onFiles={add}>
                  Choose files
                </FileButton>
              }
              className="mx-2 mb-2"
            />
          )
        )}
        {shown?.more && (
          <button
            type="button"
            disabled={library.isLengthening}
            onClick={library.showMore}
            className="min-h-9 rounded-md text-muted-foreground text-note transition-colors hover:bg-accent disabled:opacity-55"
          >
            {library.isLengthening ? 'Loading…' : 'Show more'}
          </button>
        )}
      </ProjectSection>
    </section>
  );
}

/**
 * A status role lets screen readers announce the line when it changes, say from loading to no
 * match, without taking the focus.
 */
const Line = ({ children }: { children: string }) => (
  <p role="status" className="px-4 py-2 text-muted-foreground text-note">
    {children}
  </p>
);

/**
 * Picked from what the hook returns, so these props follow it when its types change, and the
 * library can be spread into them as it is.
 */
type ActionsProps = Pick<
  ReturnType<typeof useLibrary>,
  'text' | 'setText' | 'sort' | 'setSort' | 'source' | 'setSource'
> & { busy: boolean; onAdd: (files: File[]) => void };

/**
 * `busy` turns off only the button that adds files, so searching, sorting and filtering go on
 * while files are on their way.
 */
function Actions({ text, setText, sort, setSort, source, setSource, busy, onAdd }: ActionsProps) {
  return (
    <>
      <ProjectHeaderSearch
        label="Search files"
        value={text}
        onChange={setText}
        className="me-1 @max-[36rem]/context:basis-7"
      />
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label="Sort and filter files"
          title="Sort and filter"
          render={<Button variant="ghost" size="icon-sm" />}
        >
          <ListFilter />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuLabel>Sort by</DropdownMenuLabel>
          <Options values={SORTS} value={sort} onChange={setSort} />
          <DropdownMenuSeparator />
          <DropdownMenuLabel>Added by</DropdownMenuLabel>
          <Options values={SOURCES} value={source} onChange={setSource} />
        </DropdownMenuContent>
      </DropdownMenu>
      <FileButton
        variant="ghost"
        size="icon-sm"
        label="Add files"
        multiple
        disabled={busy}
        onFiles={onAdd}
      >
        <Plus />
      </FileButton>
    </>
  );
}

/**
 * One type parameter ties labels, value and callback together, so the labels for sorting can't be
 * paired with the setter for sources.
 */
type OptionsProps<Value extends string> = {
  values: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
};

function Options<Value extends string>({ values, value, onChange }: OptionsProps<Value>) {
  // `Object.entries` widens the keys to plain strings. The cast restores them, which holds as long
  // as the record has no keys beyond its type.
  const all = Object.entries(values) as [Value, string][];
  return (
    <DropdownMenuRadioGroup
      value={value}
      onValueChange={(next) => {
        // The menu's answer is looked up among the known values, which gives `onChange` a properly
        // typed one; a value that isn't among them is ignored.
        const found = all.find(([each]) => each === next);
        if (found) onChange(found[0]);
      }}
    >
      {all.map(([each, label]) => (
        <DropdownMenuRadioItem key={each} value={each}>
          {label}
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
  );
}
