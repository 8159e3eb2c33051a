import type { CardGroup } from '#backend/records/project.ts';
import { SelectItem, SelectSeparator } from '#storybook/src/components/ui/select.tsx';

/** The value that stands for cards without a project. */
export const NO_PROJECT = 'none';

export type ProjectName = Pick<CardGroup, 'groupId' | 'name'>;

/**
 * The projects that a select offers, after none of them. No component: a closed select reads what its
 * items are called from the elements that it is given.
 */
export const projectItems = (projects: readonly ProjectName[]) => (
  <>
    <SelectItem value={NO_PROJECT}>No project</SelectItem>
    {projects.length > 0 && <SelectSeparator />}
    {projects.map(({ groupId, name }) => (
      <SelectItem key={groupId} value={groupId}>
        {name}
      </SelectItem>
    ))}
  </>
);
