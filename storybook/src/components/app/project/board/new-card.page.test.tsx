/*
 * Checks that the new card dialog shows where the card will go, and that making it follows what is
 * shown even if the chosen project disappears while the person types.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { CardGroup } from '#backend/records/project.ts';
import { NewCard } from '#storybook/src/components/app/project/board/new-card.tsx';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a card says where it will be, also when its project goes before it is made', async () => {
  const made: unknown[] = [];
  // Only an id and a name; the cast covers the rest.
  const boat = { groupId: 'boat', name: 'Boat' } as CardGroup;
  const dialog = (...projects: CardGroup[]) => (
    <NewCard
      projects={projects}
      defaultProject="boat"
      onMake={async (...card) => void made.push(card)}
      onClose={() => {}}
    />
  );
  const { update } = mount(dialog(boat));
  const project = page.getByRole('combobox', { name: 'Project' });
  await expect.element(project).toHaveTextContent('Boat');
  // Nothing is clicked first, so the title field must already have the focus.
  await type('Oars');
  // The project goes, while the dialog still remembers `boat`.
  update(dialog());
  await expect.element(project).toHaveTextContent('No project');
  await pressKeys('Enter');
  await expect.poll(() => made).toEqual([[undefined, 'Oars']]);
});
