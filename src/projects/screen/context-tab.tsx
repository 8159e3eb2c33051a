import { useProject } from '#src/projects/use-project.ts';
import { Entries } from '#src/workspace/entries.tsx';

/** What the project knows and holds, section by section. */
export function ContextTab({ groupId }: { groupId: string }) {
  const state = useProject(groupId, ({ data, error }) =>
    data ? 'ready' : error ? 'Couldn’t load this project.' : data === null ? '' : 'Loading…',
  );
  if (state !== 'ready') {
    return (
      <p role="status" className="p-margin text-muted-foreground text-note">
        {state}
      </p>
    );
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto overscroll-contain p-3 pt-2.5">
      <Entries of="projectContext" groupId={groupId} />
    </div>
  );
}
