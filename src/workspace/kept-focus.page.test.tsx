/*
 * Walks through dialogs and panels with Enter alone and checks after each press what has the
 * focus. WAYS is the script: each way may open something, then lists what to press and what should
 * be focused next. The ways share one workspace and one furnished project and run in order, so the
 * closing part can go on from where the last way ends. That part lets a save fail and expects the
 * focus back in the field.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ServerGitHubDialog } from '#src/github/server-github.tsx';
import { startProject } from '#src/new-project/new-project.tsx';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { openSettings } from '#src/settings-state.ts';
import { type FurnishedProject, furnishProject } from '#src/testing/furnish-project.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

/**
 * The first name has to fit exactly if it is a string; the second may be any part of the focused
 * name. Two equal names mean that the pressed control keeps the focus.
 */
type Step = readonly [press: string | RegExp, focused: string | RegExp];

/** What is pressed goes each time, and something else takes its place. */
const WAYS: { name: string; open?: (place: FurnishedProject) => void; steps: Step[] }[] = [
  {
    name: 'the directory of connectors',
    open: () => openSettings('server-connections'),
    steps: [
      ['Add connector', 'Search connectors'],
      ['About Tool list', 'Connectors'],
      ['Connectors', 'Search connectors'],
      ['Add a custom one', 'Name'],
      ['Back', 'Search connectors'],
    ],
  },
  {
    name: 'a server’s GitHub connection',
    open: ({ serverId, viewerId }) => openDialog(ServerGitHubDialog, { serverId, viewerId }),
    steps: [
      ['Disconnect GitHub…', 'Keep connection'],
      ['Keep connection', 'Disconnect GitHub…'],
    ],
  },
  {
    name: 'a new project',
    open: () => startProject(),
    steps: [
      ['From GitHub', 'From GitHub'],
      [/^Select rowing/, 'Project name'],
      ['Change', 'Search repositories'],
    ],
  },
  {
    name: 'the settings of a project',
    open: ({ groupId }) => openProjectSettings(groupId),
    steps: [
      ['Environment', 'Environment'],
      ['Add secret', 'Name'],
      ['Cancel', 'Add secret'],
    ],
  },
  {
    name: 'what a project’s bots go by',
    steps: [
      ['Context', 'Context'],
      ['Unlink…', 'Cancel'],
      ['Cancel', 'Unlink…'],
      ['New memory file', 'File name'],
      ['Cancel', /^fuses/],
      [/^fuses/, /^fuses/],
      ['Delete fuses…', 'Keep'],
      ['Keep', 'Delete fuses…'],
      ['Edit fuses', 'Text'],
      ['Cancel', 'Edit fuses'],
    ],
  },
];

test('whoever works by keyboard always has a place', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['boats'] });
  const place = await furnishProject(serverId);
  for (const { name, open, steps } of WAYS) {
    // The last way opens nothing: its first control has to be on the page once the dialogs before
    // it are closed.
    open?.(place);
    for (const [press, then] of steps) {
      // The name may belong to a button or a tab, and the last match in the document is taken
      // where several have it.
      const control = () =>
        page
          .getByRole('button', { name: press, exact: true })
          .or(page.getByRole('tab', { name: press, exact: true }))
          .last();
      await expect.element(control()).toBeVisible();
      // Each step sets its own starting point, so it is only the move caused by Enter that is
      // checked.
      (control().element() as HTMLElement).focus();
      await pressKeys('Enter');
      // Polled, as the new content may be drawn a moment later; the message tells which way and
      // step failed.
      await expect.poll(focusedName, { message: `${name}, ${press}` }).toMatch(then);
    }
    // Dialogs may lie over one another, so Escape is repeated until none is left for the next way.
    while (page.getByRole('dialog').elements().length) await pressKeys('Escape');
  }

  // A field that can't be used until the answer is there has the focus again afterwards.
  const text = page.getByRole('textbox', { name: 'Text' });
  // Relies on the last way, which ends with the editor cancelled and this button back.
  await press(page.getByRole('button', { name: 'Edit fuses' }));
  await expect.element(text).toHaveFocus();
  const how = { status: 503, code: 'BUSY', message: 'Busy just now.' };
  // Set before the save, so that the save is what gets the 503.
  await backend.misbehave({ to: 'projects.memory', how });
  await pressKeys('Control+Enter');
  // The notice shows that the answer has come. Without waiting for it, the focus from before the
  // save would pass the next check.
  await expect.element(notice('Busy just now.')).toBeVisible();
  await expect.element(text).toHaveFocus();
});

/**
 * Takes the aria-label, then the first label of a field, then the text. A button without a label
 * has an empty list of labels and so goes by its text.
 */
function focusedName(): string {
  const focused = document.activeElement;
  const labels = (focused as HTMLInputElement | null)?.labels;
  return focused?.ariaLabel ?? labels?.[0]?.textContent ?? focused?.textContent ?? '';
}
