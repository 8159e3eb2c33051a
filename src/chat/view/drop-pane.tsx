import { type DragEvent, type ReactNode, useState } from 'react';
import { ComposerDropOverlay } from '#storybook/src/components/app/composer/composer-bars.tsx';
import { composerSpace } from '#storybook/src/components/app/composer/composer-dock.tsx';

type DropPaneProps = { title: string; onFiles: (files: FileList) => void; children: ReactNode };

/** Files that are dropped anywhere on the conversation go out with the next message. */
export function DropPane({ title, onFiles, children }: DropPaneProps) {
  const [over, setOver] = useState(false);
  const [space] = useState(composerSpace);
  const hasFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files');
  function welcome(event: DragEvent) {
    if (!hasFiles(event)) return;
    event.preventDefault();
    setOver(true);
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button for files does the same
    <div
      style={space}
      className="relative flex min-h-0 flex-1 flex-col"
      // Files that are let go as soon as they are there come with the first event alone.
      onDragEnter={welcome}
      onDragOver={welcome}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false);
      }}
      onDrop={(event) => {
        setOver(false);
        if (!hasFiles(event)) return;
        event.preventDefault();
        onFiles(event.dataTransfer.files);
      }}
    >
      {children}
      <ComposerDropOverlay open={over} title={title} description="Up to 25 MB per file" />
    </div>
  );
}
