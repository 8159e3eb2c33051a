/**
 * What opens over the window or beside a chat, in each state that its answers can be in: nothing is cut off,
 * axe finds nothing, and the keyboard is where one looks. A new screen joins by a line.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ProjectRepositoryDialog } from '#src/github/repository-dialog.tsx';
import { ServerGitHubDialog } from '#src/github/server-github.tsx';
import { startProject } from '#src/new-project/new-project.tsx';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { openSchedules } from '#src/schedules/group-schedules.tsx';
import { openSettings } from '#src/settings-state.ts';
import { type FurnishedProject, furnishProject } from '#src/testing/furnish-project.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { cutTexts } from '#weftkit/testing/cut-texts.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

const root = document.documentElement;
afterEach(() => {
  root.style.colorScheme = '';
});

/**
 * The same name may stand on several buttons, and the first one is taken. `exact` keeps a longer
 * name that merely contains this one from matching.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
const tab = (name: string) => page.getByRole('tab', { name, exact: true });

/**
 * Answers a function, so that `settingsOf('Usage')` can stand in `SCREENS` as it is, while the
 * screens that lie deeper call it with their `place` and press on from there.
 */
const settingsOf =
  (name: string) =>
  async ({ groupId }: FurnishedProject) => {
    openProjectSettings(groupId);
    await press(tab(name));
  };

/**
 * Opened one after another in the same window, in the order written here. The key names the screen
 * in the list of problems; whatever the function answers is awaited, so a promise has to settle
 * once the screen is open.
 */
const SCREENS: Record<string, (place: FurnishedProject) => unknown> = {
  'threads of a project': ({ groupId }) => moveIn(groupId, (where) => choose(where, 'overview')),
  'its tickets': ({ groupId }) => moveIn(groupId, (where) => choose(where, 'tickets')),
  'a project’s context': ({ groupId }) => moveIn(groupId, (where) => choose(where, 'context')),
  'a new project': () => startProject(),
  'a new project from GitHub': async () => {
    startProject();
    await press(tab('From GitHub'));
  },
  'linking a repository': ({ groupId }) => openDialog(ProjectRepositoryDialog, { groupId }),
  'adding a repository': ({ groupId }) =>
    openDialog(ProjectRepositoryDialog, { groupId, additional: true }),
  'a server’s GitHub connection': ({ serverId, viewerId }) =>
    openDialog(ServerGitHubDialog, { serverId, viewerId }),
  'scheduled requests': ({ groupId }) => openSchedules(groupId),
  'settings of a project': settingsOf('General'),
  'its environment': settingsOf('Environment'),
  'its connectors': settingsOf('Plugins & connectors'),
  'its usage': settingsOf('Usage'),
  'its credits': settingsOf('Credits'),
  'a server’s connections': () => openSettings('server-connections'),
  'what projects begin with': () => openSettings('projects'),
  'the directory of connectors': async (place) => {
    await settingsOf('Plugins & connectors')(place);
    await press(button('Add connector'));
  },
  'a connector of one’s own': async (place) => {
    await settingsOf('Plugins & connectors')(place);
    await press(button('Add connector'));
    await press(button('Add a custom one'));
  },
  'cards of a server': ({ serverId: room }) => openPlace({ room, channelId: CARDS }),
};

const BUSY = { status: 503, code: 'BUSY' };

/** What is narrow is cut off first, so most of them are seen there. */
const LOOKS = [
  { state: 'there', width: 1400, theme: 'light' },
  { state: 'there', width: 480, theme: 'dark' },
  { state: 'loading', how: 'hold', width: 480, theme: 'light' },
  { state: 'failed', how: BUSY, width: 480, theme: 'dark' },
  { state: 'offline', how: 'drop', width: 480, theme: 'light' },
] as const;

const RULES = {
  // The page around the tests has no title or language of its own.
  'document-title': { enabled: false },
  'html-has-lang': { enabled: false },
  // Buttons of a row are named by what they are about.
  'label-content-name-mismatch': { enabled: false },
};

// `trouble` takes what is left of a look: `state`, which only names the test, and `how`, where
// there is one. The two looks that are `there` have no `how`, so their backend answers as usual.
test.each(LOOKS)(
  'every screen is whole at $width px while its answers are $state, $theme',
  async ({ width, theme, ...trouble }) => {
    root.style.colorScheme = theme;
    const { backend, serverId } = await openWorkspace({ width, channels: ['boats'] });
    const place = await furnishProject(serverId);
    // Comes after the workspace is open and the project furnished, so that the trouble meets the
    // screens and not their preparation.
    if ('how' in trouble) await backend.misbehave(trouble);
    // Gathered over all screens and compared once at the end, so that one run tells of every
    // screen with a problem instead of stopping at the first.
    const wrong: string[] = [];
    for (const [name, open] of Object.entries(SCREENS)) {
      await open(place);
      // Dialogs can lie over each other, as the directory of connectors may over the settings; the
      // last in the document is taken for the one just opened. A screen that is no dialog leaves
      // this undefined, and the whole page is looked at instead.
      const dialog = page.getByRole('dialog').elements().at(-1);
      const where = dialog ?? root;
      const problems = [...(await faults(where, RULES)), ...cutTexts(where)];
      // Asked of dialogs alone: the focus has to be inside the one just opened, or the keyboard
      // would still act on what lies beneath.
      if (dialog && !dialog.contains(document.activeElement)) problems.push('The focus is lost');
      // An entry reads like `its usage: The focus is lost`.
      wrong.push(...problems.map((problem) => `${name}: ${problem}`));
      // One Escape may close just the uppermost dialog, so it is pressed until none is left. A new
      // screen that opens as a dialog must therefore close by Escape, or this loop doesn't end.
      while (page.getByRole('dialog').elements().length) await pressKeys('Escape');
    }
    expect(wrong).toEqual([]);
  },
);
