/*
 * Builds the submenu that hands a chat to a project, grouped by server with the chat's own server
 * first. `projects` drives what is shown: undefined gives a loading line, null a failure with a
 * retry if there is one, and a list its groups. The entry for a new project depends on `onNew`
 * alone, so it can be used before the projects have loaded or when they couldn't be.
 */
import { SquareKanban } from 'lucide-react';
import { Fragment } from 'react';
import { groupBy } from '#common/group-by.ts';
import {
  DropdownMenuItem as Item,
  DropdownMenuLabel as Label,
  DropdownMenuSeparator as Separator,
  DropdownMenuSub as Sub,
  DropdownMenuSubContent as SubContent,
  DropdownMenuSubTrigger as SubTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';

export type ProjectOption = {
  id: string;
  name: string;
  /** The name of its server. */
  server: string;
};

type ContinueInProjectItemsProps = {
  /** Null when they couldn't be loaded, nothing while they are. */
  readonly projects: readonly ProjectOption[] | null | undefined;
  /** The name of the server that the chat belongs to. Its projects come first. */
  readonly here?: string | undefined;
  /** Missing for those who may not make one. */
  readonly onNew?: (() => void) | undefined;
  readonly onPick: (project: ProjectOption) => void;
  readonly onRetry?: (() => void) | undefined;
};

/** Hands a chat on to a project. It stands in any menu. */
export function ContinueInProjectItems({
  projects,
  here,
  onNew,
  onPick,
  onRetry,
}: ContinueInProjectItemsProps) {
  // Servers are compared by name, as an option carries no server id, so two servers of the same
  // name fall together.
  const isHere = ({ server }: ProjectOption) => server === here;
  // Sorts a copy, leaving the prop as it was. The sort is stable: with B as `here`, projects from
  // A, B and C come out as B, A, C. Null and undefined give an empty list, so no groups are drawn.
  const ordered = projects?.toSorted((a, b) => Number(isHere(b)) - Number(isHere(a))) ?? [];
  // A group's label is left out only when it is the sole group and belongs to `here`, since there
  // is nothing to tell apart then.
  const servers = [...groupBy(ordered, ({ server }) => server)];
  return (
    <Sub>
      <SubTrigger>Continue in project</SubTrigger>
      <SubContent className="max-h-80 w-64 overflow-y-auto">
        {onNew && <Item onSelect={onNew}>Continue as new project</Item>}
        {!onNew && projects?.length === 0 && <Item disabled>No projects yet</Item>}
        {projects === undefined && (
          <>
            <Separator />
            <Item disabled>
              <Spinner />
              Loading projects…
            </Item>
          </>
        )}
        {projects === null && (
          <>
            <Separator />
            <Item disabled>Couldn’t load your projects</Item>
            {onRetry && <Item onSelect={onRetry}>Try again</Item>}
          </>
        )}
        {servers.map(([server, options]) => (
          <Fragment key={server}>
            <Separator />
            {(servers.length > 1 || server !== here) && <Label>{server}</Label>}
            {options.map((option) => (
              <Item
                key={option.id}
                title={option.name}
                data-agent-confirm={`Hands this chat over to ${option.name}, as you`}
                onSelect={() => onPick(option)}
              >
                <SquareKanban />
                <span dir="auto" className="truncate">
                  {option.name}
                </span>
              </Item>
            ))}
          </Fragment>
        ))}
      </SubContent>
    </Sub>
  );
}
