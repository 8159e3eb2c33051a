/*
 * Draws a browser for files: a form and a list to choose from, and a pane with the chosen file's
 * text. The chosen path belongs to the caller. A click in the list or an accepted path calls
 * onPath, and the file appears once the caller hands that path back as path. Kept here are the
 * typed text, whether it was refused, and a count of openings. That count and the listed size make
 * up the version given to OpenedFile, which reads the file again when either changes.
 */
import { FileText, RefreshCw, Download as Save } from 'lucide-react';
import { memo, useId, useState } from 'react';
import type { BotFile } from '#backend/records/bot.ts';
import { OpenedFile } from '#storybook/src/components/app/bot-computer/opened-file.tsx';
import { Loading, Nothing } from '#storybook/src/components/app/bot-computer/panes.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { shortPath, WORKSPACE } from '#storybook/src/lib/bot-paths.ts';
import { bytes } from '#storybook/src/lib/file-size.ts';

export type FilesProps = {
  /** Nothing while they are being loaded. */
  readonly files: readonly BotFile[] | undefined;
  /**
   * Shown in place of the list, even when files is there too.
   */
  readonly problem?: string | undefined;
  readonly onRetry?: (() => void) | undefined;
  /** That of the open file. */
  readonly path: string | undefined;
  readonly onPath: (path: string) => void;
  /** Loads the list anew. */
  readonly onRefresh: () => void;
  /** Gives the file's text, or null for one that isn't text. */
  readonly onRead: (path: string) => Promise<string | null>;
  readonly onDownload: (path: string) => Promise<unknown>;
};

/** What lies on a bot's computer, to be read there. */
export function Files(props: FilesProps) {
  const { files, problem, onRetry, path, onPath, onRefresh, onRead, onDownload } = props;
  const [typed, setTyped] = useState(path ?? '');
  const [shown, setShown] = useState(path);
  const [wrong, setWrong] = useState(false);
  // Each opening reads the file anew, also one that is open.
  const [reads, setReads] = useState(0);
  // Setting state while rendering makes React render again before it draws the children, so the
  // field doesn't show the former path first. Setting shown ends this after one more round;
  // without it the condition would stay true and React would stop with an error.
  if (path !== shown) {
    setShown(path);
    // When the file is closed, the field keeps what it held.
    if (path) setTyped(path);
  }

  // Shared by the list and the form. The typed text is set here too, because opening the path that
  // is open already leaves path as it was, and then the check above doesn't bring the field back
  // in line.
  function open(next: string) {
    setTyped(next);
    setWrong(false);
    onPath(next);
    setReads((count) => count + 1);
  }
  function submit() {
    const next = typed.trim();
    // Only a whole segment of two dots is refused: /workspace/a/../b has one between a and b and
    // fails, while a name such as a..b gets by this check.
    if (next.startsWith(WORKSPACE) && !next.split('/').includes('..')) open(next);
    else setWrong(true);
  }
  // The open file is read again along with the list, as its text can change while its size stays
  // the same.
  function refresh() {
    onRefresh();
    setReads((count) => count + 1);
  }

  // Undefined while the list loads or when the open file isn't in it. The title then goes without
  // a size, and the version reads "0 undefined". If the list then brings a size of 120, it becomes
  // "0 120" and the file is read once more.
  const size = files?.find((file) => file.path === path)?.size;
  return (
    <div className="@container flex h-full flex-col">
      <PathForm
        value={typed}
        wrong={wrong}
        onSubmit={submit}
        onChange={(next) => {
          setTyped(next);
          setWrong(false);
        }}
      />
      <div className="flex min-h-0 flex-1 flex-col border-t @lg:flex-row">
        <div className="flex min-h-0 shrink-0 flex-col border-b max-h-40 @lg:max-h-none @lg:w-56 @lg:border-e @lg:border-b-0">
          <div className="flex h-10 shrink-0 items-center justify-between ps-4 pe-2 font-mono text-caption text-muted-foreground">
            {WORKSPACE.slice(0, -1)}
            <Button variant="ghost" size="icon-xs" label="Refresh files" onClick={refresh}>
              <RefreshCw className="size-3.5" />
            </Button>
          </div>
          {problem ? (
            <div role="status" className="px-4 pb-4 text-muted-foreground text-note">
              <p className="wrap-anywhere mb-2">{problem}</p>
              {onRetry && (
                <Button variant="outline" size="xs" onClick={onRetry}>
                  Try again
                </Button>
              )}
            </div>
          ) : files ? (
            <FileList files={files} path={path} onOpen={open} />
          ) : (
            <Loading />
          )}
        </div>
        <div className="flex min-h-0 min-w-0 flex-1 flex-col">
          {path ? (
            <OpenedFile
              version={`${reads} ${size}`}
              openPath={path}
              title={shortPath(path) + (size === undefined ? '' : ` · ${bytes(size)}`)}
              onRead={onRead}
              download={
                <Button
                  variant="ghost"
                  size="icon-xs"
                  label="Download"
                  onClick={() => onDownload(path)}
                >
                  <Save className="size-3.5" />
                </Button>
              }
            />
          ) : (
            <Nothing
              icon={<FileText />}
              title="Pick a file"
              text="Choose from the list or open it by path."
            />
          )}
        </div>
      </div>
    </div>
  );
}

type PathFormProps = {
  value: string;
  wrong: boolean;
  onChange: (value: string) => void;
  onSubmit: () => void;
};

function PathForm({ value, wrong, onChange, onSubmit }: PathFormProps) {
  const id = useId();
  return (
    <form
      noValidate
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and load the page anew.
        event.preventDefault();
        onSubmit();
      }}
      className="px-5 pt-4 pb-3.5 text-note"
    >
      <label htmlFor={id} className="mb-1.25 block font-medium">
        Open by path
      </label>
      <div className="flex gap-2">
        <Input
          id={id}
          dir="ltr"
          value={value}
          onValueChange={onChange}
          placeholder="/workspace/src/main.ts"
          autoComplete="off"
          spellCheck={false}
          aria-invalid={wrong || undefined}
          aria-describedby={wrong ? `${id}-help ${id}-error` : `${id}-help`}
          className="min-w-0 flex-1 font-mono text-note"
        />
        <Button type="submit" variant="outline" disabled={!value.trim()}>
          Open
        </Button>
      </div>
      <p id={`${id}-help`} className="mt-1.25 text-muted-foreground">
        Open a known file, including one missing from the list.
      </p>
      {wrong && (
        <p id={`${id}-error`} role="alert" className="text-destructive">
          Enter a file path under /workspace.
        </p>
      )}
    </form>
  );
}

type FileListProps = {
  files: readonly BotFile[];
  path: string | undefined;
  onOpen: (path: string) => void;
};

function FileList({ files, path, onOpen }: FileListProps) {
  // An empty list is an answer, unlike a missing one, for which Files shows Loading.
  if (!files.length) {
    return <p className="px-4 pb-4 text-muted-foreground text-note">No files listed</p>;
  }
  return (
    <ul aria-label="Files" className="min-h-0 overflow-y-auto overscroll-contain px-2 pb-2">
      {files.map((file) => (
        <FileRow key={file.path} path={file.path} open={file.path === path} onOpen={onOpen} />
      ))}
    </ul>
  );
}

type FileRowProps = { path: string; open: boolean; onOpen: (path: string) => void };

/**
 * The open function in Files is a new one at each render, so the comparison leaves onOpen out;
 * otherwise every row would be drawn again. A row can therefore hold an older onOpen. That works
 * for the state set there, as the count is raised from its latest value, but onPath must not
 * depend on which render it came from.
 */
const FileRow = memo(
  function FileRow({ path, open, onOpen }: FileRowProps) {
    return (
      <li className="[contain-intrinsic-height:30px] [content-visibility:auto]">
        <button
          type="button"
          aria-current={open || undefined}
          title={shortPath(path)}
          onClick={() => onOpen(path)}
          className="focus-visible:-outline-offset-2 flex h-7.5 w-full items-center gap-2.25 rounded-row px-2 text-muted-foreground text-note transition-colors hover:bg-accent hover:text-foreground aria-current:bg-accent-strong aria-current:text-foreground"
        >
          <FileText className="size-3.5" />
          <span dir="auto" className="truncate">
            {shortPath(path)}
          </span>
        </button>
      </li>
    );
  },
  (a, b) => a.path === b.path && a.open === b.open,
);
