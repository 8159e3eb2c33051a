import { type DragEvent, useState } from 'react';

/** Whether files are held over an element, and what it takes to have them dropped there. */
export function useFileDrop(onFiles: (files: File[]) => void, enabled = true) {
  const [active, setActive] = useState(false);
  const carriesFiles = ({ dataTransfer }: DragEvent) =>
    enabled && dataTransfer.types.includes('Files');
  function welcome(drag: DragEvent) {
    if (!carriesFiles(drag)) return;
    drag.preventDefault();
    setActive(true);
  }
  return {
    active,
    area: {
      // Files that are let go as soon as they are there come with the first event alone.
      onDragEnter: welcome,
      onDragOver: welcome,
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!currentTarget.contains(relatedTarget as Node | null)) setActive(false);
      },
      onDrop(drop: DragEvent) {
        setActive(false);
        if (!carriesFiles(drop)) return;
        drop.preventDefault();
        onFiles([...drop.dataTransfer.files]);
      },
    },
  };
}
