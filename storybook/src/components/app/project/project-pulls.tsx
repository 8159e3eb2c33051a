/*
 * Lists the pull requests it is given in their given order, with a placeholder above the list when
 * there are none. It holds no state of its own: a click passes the record's id to onSelect, and
 * the caller decides what opens. Keyboard stepping depends on two data attributes, one on the
 * section and one on each title button, which the key handler uses to find its way around.
 */
import { GitPullRequest } from 'lucide-react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { ProjectEmpty } from '#storybook/src/components/app/project/project-empty.tsx';
import { ProjectLink } from '#storybook/src/components/app/project/project-link.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { stepFocus } from '#storybook/src/lib/step-focus.ts';

type ProjectPullsProps = {
  readonly pulls: readonly ProjectRecord[];
  readonly nameOf: (id: string) => string;
  readonly onSelect: (recordId: string) => void;
};

/** The pull requests of a project. */
export const ProjectPulls = ({ pulls, nameOf, onSelect }: ProjectPullsProps) => (
  <section data-pulls="" className="grid grid-cols-1 gap-2 px-2.5 py-2">
    <div>
      <h2 className="font-semibold text-read">Pull requests</h2>
      <p className="text-muted-foreground text-note">
        Pull requests linked to this project’s tickets, with their reviews.
      </p>
    </div>
    {!pulls.length && (
      <ProjectEmpty
        title="No pull requests linked"
        description="Linked pull requests will appear here with their recorded status and evidence."
      />
    )}
    <ul>
      {pulls.map(({ id, key, title, by, detail, status, url }) => (
        <li key={id} className="flex min-w-0 items-start gap-3 overflow-hidden rounded-md py-2.5">
          <GitPullRequest aria-hidden="true" className="mt-0.5 text-muted-foreground" />
          <div className="min-w-0 flex-1">
            <button
              type="button"
              dir="auto"
              data-pull-open=""
              aria-keyshortcuts="J K"
              onClick={() => onSelect(id)}
              onKeyDown={(press) => {
                // The handler sits on each button, so it climbs from the pressed one to the
                // section that contains them all. closest gives null when no ancestor matches,
                // hence the check that follows.
                const list = press.currentTarget.closest('[data-pulls]');
                // The selector names the title buttons only, so the links in the same rows are not
                // matched. It has to stay equal to the attribute set on the button above.
                if (list) stepFocus(press, list, '[data-pull-open]');
              }}
              className="max-w-full truncate rounded-xs text-start font-medium underline-offset-3 hover:underline"
            >
              {title}
            </button>
            <p className="truncate text-muted-foreground text-note">
              {key} · {nameOf(by)}
            </p>
            {detail && (
              <p dir="auto" className="wrap-anywhere line-clamp-2 text-note">
                {detail}
              </p>
            )}
            {url && <ProjectLink href={url}>Open on GitHub</ProjectLink>}
          </div>
          <Badge variant="outline" className="shrink">
            {projectStatus(status)}
          </Badge>
        </li>
      ))}
    </ul>
  </section>
);
