/*
 * Reads one file and shows its text in a code block, or says why there is none. A store made by
 * fileRead for the path and version does the reading, and the component subscribes to it. The last
 * finished answer is held in a ref, so a new version of the same path doesn't bring back the
 * loading line. The title and the download button stay in all these cases.
 */
import { FileText } from 'lucide-react';
import { type ReactNode, useMemo, useRef, useSyncExternalStore } from 'react';
import { Highlighted } from '#storybook/src/components/app/bot-computer/highlighted.tsx';
import { Loading, Nothing } from '#storybook/src/components/app/bot-computer/panes.tsx';
import { CodeBlock } from '#storybook/src/components/app/message/code-block.tsx';
import { fileRead } from '#storybook/src/lib/file-read.ts';

type OpenedFileProps = {
  readonly openPath: string;
  readonly title: string;
  /** Another one has the file read anew. Until that is done, the old text stays. */
  readonly version: string;
  readonly download: ReactNode;
  readonly onRead: (path: string) => Promise<string | null>;
};

/** One file, read once for each version. */
export function OpenedFile({ openPath, title, version, download, onRead }: OpenedFileProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each version is a reason to read it
  const file = useMemo(() => fileRead(openPath, onRead), [openPath, version]);
  const read = useSyncExternalStore(file.subscribe, file.snapshot);
  const last = useRef(read);
  if (read) last.current = read;
  // An answer for another path doesn't count: going from a.ts to b.ts shows Loading, not the text
  // of a.ts under the wrong title.
  const answer = last.current?.path === openPath ? last.current : undefined;
  // An empty file has a string for its text too and is shown as code; null falls through to the
  // notice for files that aren't text.
  if (answer && typeof answer.text === 'string') {
    return (
      <CodeBlock
        title={title}
        actions={download}
        className="flex size-full min-h-0 max-w-none flex-col rounded-none bg-transparent *:[figcaption]:h-10 *:[figcaption]:ps-5 *:[pre]:max-h-none *:[pre]:flex-1 *:[pre]:px-5 *:[pre]:focus-visible:-outline-offset-2"
      >
        <Highlighted path={openPath} text={answer.text} />
      </CodeBlock>
    );
  }
  return (
    <>
      <div className="flex h-10 shrink-0 items-center gap-1 ps-5 pe-1.5 font-mono text-caption text-muted-foreground">
        <span title={openPath} className="me-auto truncate pe-3">
          {title}
        </span>
        {download}
      </div>
      <div className="min-h-0 flex-1">
        {!answer ? (
          <Loading />
        ) : answer.error !== undefined ? (
          <Nothing icon={<FileText />} title="Can't show this file" text={answer.error} />
        ) : (
          <Nothing
            icon={<FileText />}
            title="Not a text file"
            text="Use Download to open it on your computer."
          />
        )}
      </div>
    </>
  );
}
