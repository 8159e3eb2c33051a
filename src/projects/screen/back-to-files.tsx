/*
 * Shows a button while the place holds a file, which opens the context view and puts the focus
 * back on that file's row.
 */
import { ArrowLeft } from 'lucide-react';
import { firstShown, focusSoon } from '#src/projects/screen/focus-soon.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** Leads back to the library from the message that shared a file. */
export function BackToFiles({ groupId }: { groupId: string }) {
  const file = useWhere(groupId, (where) => where.file);
  if (file === undefined) return null;
  const back = () => {
    moveIn(groupId, (where) => choose(where, 'context'));
    // Looks again each frame, as the library may not be drawn yet. The file comes from this
    // render, so a later change of place doesn't matter; without its row, the library itself is
    // taken.
    focusSoon(
      () =>
        firstShown(`[data-file-source="${CSS.escape(file)}"]`) ??
        firstShown('[aria-label="Project library"]'),
    );
  };
  return (
    <div className="shrink-0 border-b px-2 py-1">
      <Button variant="ghost" size="sm" onClick={back} className="text-muted-foreground">
        <ArrowLeft aria-hidden="true" className="rtl:rotate-180" />
        Back to files
      </Button>
    </div>
  );
}
