/*
 * Renders a foldable list of files, one row per file with its shortened path, its size and a
 * button that downloads it. CardDisclosure decides between the problem, loading and empty states
 * and calls the function child only with a non-empty array. Opening the fold calls onOpen, the
 * list then arrives through files, and a press on a row hands the full path, not the shortened
 * one, to onDownload.
 */
import { FileText } from 'lucide-react';
import type { BotFile } from '#backend/records/bot.ts';
import { CardDisclosure } from '#storybook/src/components/app/bot-card/card-disclosure.tsx';
import {
  Attachment,
  AttachmentContent,
  AttachmentDescription,
  AttachmentMedia,
  AttachmentTitle,
  AttachmentTrigger,
} from '#storybook/src/components/ui/attachment.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { shortPath } from '#storybook/src/lib/bot-paths.ts';
import { bytes } from '#storybook/src/lib/file-size.ts';

type BotFilesProps = {
  /**
   * Undefined shows the loading line, while an empty array shows "No files yet."
   */
  readonly files: readonly BotFile[] | undefined;
  /**
   * Wins over files: a non-empty text hides even a list that has already loaded.
   */
  readonly problem?: string | undefined;
  /** Loads them anew. */
  readonly onOpen: () => void;
  /**
   * Without it the rows keep their buttons, but a press does nothing. The promise isn't awaited
   * here, so whoever gives it handles a failure.
   */
  readonly onDownload?: ((path: string) => Promise<unknown>) | undefined;
};

/** What lies on a bot's computer. */
export const BotFiles = ({ files, problem, onOpen, onDownload }: BotFilesProps) => (
  <CardDisclosure
    label="Files"
    items={files}
    problem={problem}
    empty="No files yet."
    onOpen={onOpen}
  >
    {(all) => (
      <div className="-mx-1 grid max-h-56 grid-cols-1 gap-1 overflow-y-auto p-1">
        {all.map(({ path, size }) => (
          <Attachment key={path} size="xs" className="w-full">
            <AttachmentMedia className="bg-transparent">
              <FileText className="size-3.5" />
            </AttachmentMedia>
            <AttachmentContent className="flex-row items-center gap-2">
              <AttachmentTitle dir="auto" title={shortPath(path)} className="flex-1 text-caption">
                {shortPath(path)}
              </AttachmentTitle>
              <AttachmentDescription className="shrink-0 pe-1.5">
                {bytes(size)}
              </AttachmentDescription>
            </AttachmentContent>
            <AttachmentTrigger
              render={
                <Button
                  variant="ghost"
                  aria-label={`Download ${shortPath(path)}`}
                  onClick={() => onDownload?.(path)}
                  className="h-auto"
                />
              }
            />
          </Attachment>
        ))}
      </div>
    )}
  </CardDisclosure>
);
