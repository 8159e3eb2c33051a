import { useProject } from '#src/projects/use-project.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { holdFocus } from '#storybook/src/lib/hold-focus.ts';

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
    <section
      ref={holdFocus}
      aria-label="Project context"
      tabIndex={-1}
      // The scrollbar lies in the padding: rows that got narrower would break, and push the others down.
      className="motion-safe:rise-in @container/context fade-below flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto overscroll-contain ps-3 pe-0.5 pt-2.5 pb-3 outline-hidden [scrollbar-gutter:stable]"
    >
      <p className="px-1 text-muted-foreground text-note">
        What this project’s bots start a thread with.
      </p>
      <Entries of="projectContext" groupId={groupId} />
    </section>
  );
}
