/*
 * Wraps a conversation so that files dropped on its area reach onFiles. useFileDrop gives both the
 * props spread on the outer element and the flag that opens the overlay.
 */
import { type ReactNode, useState } from 'react';
import { useFileDrop } from '#src/lib/use-file-drop.ts';
import { ComposerDropOverlay } from '#storybook/src/components/app/composer/composer-bars.tsx';
import { composerSpace } from '#storybook/src/components/app/composer/composer-dock.tsx';

type DropPaneProps = { title: string; onFiles: (files: File[]) => void; children: ReactNode };

/** Files that are dropped anywhere on the conversation go out with the next message. */
export function DropPane({ title, onFiles, children }: DropPaneProps) {
  const { active, area } = useFileDrop(onFiles);
  // Kept from the first render, so later ones pass the same style.
  const [space] = useState(composerSpace);
  return (
    <div style={space} className="relative flex min-h-0 flex-1 flex-col" {...area}>
      {children}
      <ComposerDropOverlay open={active} title={title} description="Up to 25 MB per file" />
    </div>
  );
}
