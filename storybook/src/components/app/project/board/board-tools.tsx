/*
 * Draws the row of controls above the cards: a search field, a project select, a switch between
 * board and list and, where allowed, a button for a new card. It keeps no state. Values come in
 * through props and changes go out through callbacks, so whoever renders it decides what the cards
 * show.
 */
import { List, Plus, SquareKanban } from 'lucide-react';
import { memo } from 'react';
import {
  type ProjectName,
  projectItems,
} from '#storybook/src/components/app/project/board/project-items.tsx';
import { ProjectViewToggle } from '#storybook/src/components/app/project/project-view-toggle.tsx';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';

/**
 * Shares one string with project ids and `NO_PROJECT`, so it must differ from each of them.
 */
export const ALL = 'all';

type View = 'board' | 'list';

type BoardToolsProps = {
  readonly text: string;
  readonly onText: (text: string) => void;
  /** `ALL`, `NO_PROJECT` or a project's id. */
  readonly project: string;
  /**
   * Must stay the same array while nothing in it changes, or the memo below draws the row again
   * each time.
   */
  readonly projects: readonly ProjectName[];
  readonly onProject: (project: string) => void;
  readonly view: View;
  readonly onView: (view: View) => void;
  /**
   * Undefined leaves the button out.
   */
  readonly onNew: (() => void) | undefined;
};

/** Cards come and go below while these stay as they are. */
export const BoardTools = memo((props: BoardToolsProps) => {
  const { projects, onNew } = props;
  return (
    <div className="flex shrink-0 items-center gap-1.5 py-2.5 ps-margin pe-2.5">
      <SearchField
        label="Search cards"
        maxLength={200}
        value={props.text}
        onValueChange={props.onText}
        className="w-52 min-w-24 shrink"
      />
      <Select value={props.project} onValueChange={props.onProject}>
        <SelectTrigger aria-label="Project" className="w-44 min-w-24 shrink">
          <SelectValue />
        </SelectTrigger>
        <SelectContent position="popper">
          <SelectItem value={ALL}>All cards</SelectItem>
          {projectItems(projects)}
        </SelectContent>
      </Select>
      <span className="flex-1" />
      <ProjectViewToggle
        label="Card views"
        value={props.view}
        options={VIEWS}
        onChange={props.onView}
      />
      {onNew && (
        <Button variant="ghost" size="icon" label="New card" onClick={onNew}>
          <Plus />
        </Button>
      )}
    </div>
  );
});

/**
 * `as const` keeps the values literal, so they fit `View`. It is read only on render, when the
 * module has already run.
 */
const VIEWS = [
  { value: 'list', label: 'List view', icon: <List /> },
  { value: 'board', label: 'Board view', icon: <SquareKanban /> },
] as const;
