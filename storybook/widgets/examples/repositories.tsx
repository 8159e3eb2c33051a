/*
 * Maps example titles to functions that draw the GitHub dialogs, repository pickers and project
 * panels from fixed data. `connection` lays a partial state over `READY` and wraps it in an object
 * shaped like a live GitHub connection, whose methods do nothing or resolve at once. The examples
 * share two such connections, one with `serverSettings` and one without, while `STATES` pairs its
 * own connections with a separate state for each phase. Callbacks end in `nothing` or `wait`, so
 * pressing a button in an example changes no data here.
 */
import { GitHubConnectionState } from '#storybook/src/components/app/github/github-connection.tsx';
import { GitHubDialog } from '#storybook/src/components/app/github/github-dialog.tsx';
import { ProjectRepositoryStatus } from '#storybook/src/components/app/github/project-repository-status.tsx';
import { RepositoryPickerDialog } from '#storybook/src/components/app/github/repository-picker-dialog.tsx';
import { RepositoryPickerInline } from '#storybook/src/components/app/github/repository-picker-inline.tsx';
import { NewProjectDialog } from '#storybook/src/components/app/new-project-dialog.tsx';
import { ProjectInstructions } from '#storybook/src/components/app/project/context/project-instructions.tsx';
import { ProjectMemory } from '#storybook/src/components/app/project/context/project-memory.tsx';
import { ProjectRepositories } from '#storybook/src/components/app/project/context/project-repositories.tsx';
import { ProjectPrSnapshot } from '#storybook/src/components/app/project/evidence/pull-snapshot.tsx';
import type {
  ProjectGithub,
  ProjectGithubState,
} from '#storybook/src/lib/github/project-github.ts';
import { Behind } from '#storybook/widgets/behind.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import { pullRecord } from '#storybook/widgets/pull-request.ts';

/**
 * Serves as a click handler, as the unsubscribe function that `subscribe` returns and as the
 * `serverSettings` callback, so it has to stay free of side effects.
 */
const nothing = () => {};
/**
 * Despite its name there is no delay: the promise resolves to undefined at once, which suits
 * callbacks that are expected to return a promise.
 */
const wait = async () => {};
/**
 * `Date.UTC` counts months from zero, so the 2 means March. A fixed UTC time keeps the examples
 * the same on each load and in each time zone.
 */
const AT = Date.UTC(2027, 2, 5, 17, 31, 4);

/**
 * The base that other states are spread over, so it has to be complete by itself. Ids come from
 * the position in the name list: 'repair-cafe' gets 1 and 'rota' gets 6, and reordering the names
 * renumbers them. Only 'keys' is private.
 */
const READY: ProjectGithubState = {
  phase: 'ready',
  error: '',
  organization: 'harbour-lane',
  generation: '1',
  managementURL: 'https://github.com/organizations/harbour-lane/settings/installations/1',
  repositories: ['repair-cafe', 'tool-library', 'greenhouse', 'keys', 'street-noise', 'rota'].map(
    (name, index) => ({
      id: index + 1,
      fullName: `harbour-lane/${name}`,
      private: name === 'keys',
      page: 1,
    }),
  ),
  details: {
    organizationLogin: 'harbour-lane',
    repositorySelection: 'selected',
    permissions: { contents: 'write', pull_requests: 'write' },
    verifiedAt: AT,
  },
};

/** A connection that stays as it is. */
const connection = (state: Partial<ProjectGithubState>, inProject = false): ProjectGithub => {
  // Merged once per connection and not inside `getSnapshot`, so each call returns the same object.
  // A store hook such as React's `useSyncExternalStore` compares snapshots by identity, and a
  // fresh object on each call would make it render again and again.
  const shown = { ...READY, ...state };
  return {
    getSnapshot: () => shown,
    // The listener is dropped, since the state cannot change. A function still has to come back,
    // because a subscriber calls it to unsubscribe.
    subscribe: () => nothing,
    refresh: wait,
    // Resolves to the browser's blank page, so following the result does not lead to GitHub.
    connect: async () => 'about:blank',
    verify: wait,
    disconnect: wait,
    ...(inProject && { serverSettings: nothing }),
  };
};

const inSettings = connection({});
/**
 * With `inProject` true the object gains a `serverSettings` callback. For `inSettings` the spread
 * of `false` adds nothing, so there the key is absent, not merely undefined.
 */
const inProject = connection({}, true);

/**
 * `as const` keeps the literal names; as plain strings they would not fit the `phase` of
 * `ProjectGithubState`. 'ready' is left out because `READY` already stands for it. Each name also
 * becomes a React key, so none may appear twice.
 */
const PHASES = ['forbidden', 'disconnected', 'waiting', 'loading', 'error'] as const;

/**
 * The phase is set on `state`, not on the connection, whose own snapshot stays at `READY`. `phase`
 * has to follow the spread or 'ready' would win. Only 'error' carries a message, and only
 * 'disconnected' gets a connection with `serverSettings`.
 */
const STATES = PHASES.map((phase) => ({
  github: connection({}, phase === 'disconnected'),
  state: {
    ...READY,
    phase,
    error: phase === 'error' ? 'GitHub connection timed out. Connect again to continue.' : '',
    continueURL: 'https://github.com/apps',
  },
}));

const PAPER = 'flex flex-col gap-2 rounded-xl bg-background p-3 @container/context';

/**
 * Several entries show one component with and without its optional props:
 * `ProjectRepositoryStatus` appears pending with and without callbacks, then linked with and
 * without `stale`. The picker marks 'harbour-lane/rota' as already added, which is a name from
 * `READY`. The instructions repeat one sentence eight times, joined by seven line breaks, to give
 * the panel a longer text. In the empty project, `picker` receives the panel's own empty content
 * and passes it on as the fallback.
 */
export const examples: Examples = {
  'How a server stands with GitHub': () => (
    <div className="grid w-full max-w-110 grid-cols-1 gap-3">
      {STATES.map(({ github, state }) => (
        <GitHubConnectionState key={state.phase} github={github} state={state} />
      ))}
    </div>
  ),
  'A server’s GitHub connection': () => (
    <Behind label="Manage">
      {(close) => <GitHubDialog github={inSettings} onClose={close} />}
    </Behind>
  ),
  'Choosing a repository': () => (
    <Behind label="Link repository">
      {(close) => (
        <RepositoryPickerDialog
          github={inProject}
          alreadyAdded={['harbour-lane/rota']}
          additional
          onSelect={wait}
          onClose={close}
        />
      )}
    </Behind>
  ),
  'A new project': () => (
    <Behind label="New project">
      {(close) => (
        <NewProjectDialog
          github={inProject}
          servers={[
            { id: 'harbour', name: 'Harbour Lane Workshop' },
            { id: 'rowing', name: 'Rowing' },
          ]}
          serverId="harbour"
          defaultName="Chat with Noah"
          description="Starts from my chat with Noah. The coordinator reads it first."
          onSubmit={wait}
          onClose={close}
        />
      )}
    </Behind>
  ),
  'A repository that needs somebody': () => (
    <div data-wide="" className="grid grid-cols-1 gap-3">
      <ProjectRepositoryStatus
        pending="harbour-lane/repair-cafe"
        onRetry={wait}
        onSettings={nothing}
      />
      <ProjectRepositoryStatus pending="harbour-lane/repair-cafe" />
      <div className="flex flex-wrap">
        <ProjectRepositoryStatus linked="harbour-lane/repair-cafe" stale onSettings={nothing} />
        <ProjectRepositoryStatus linked="harbour-lane/repair-cafe" onSettings={nothing} />
      </div>
    </div>
  ),
  'What a project’s bots go by': () => (
    <div data-wide="" className={PAPER}>
      <ProjectRepositories
        canEdit
        repository={{ id: 1, full_name: 'harbour-lane/repair-cafe', private: true, current: true }}
        repos={['harbour-lane/rota', 'harbour-lane/keys']}
        serverRepo="harbour-lane/rota"
        onChoose={nothing}
        onAdd={nothing}
        onRemove={wait}
      />
      <ProjectInstructions
        instructions={Array(8).fill('Ask Maud before anything is printed.').join('\n')}
        onOpenSettings={nothing}
      />
      <ProjectMemory
        canEdit
        files={[
          {
            name: 'fuses',
            description: 'The wall sockets trip at 16 A, all four together',
            text: 'One kettle at a time.',
            by: 'Tally',
            at: AT,
          },
        ]}
        onChange={wait}
      />
    </div>
  ),
  'A project without anything to go by': () => (
    <div data-wide="" className={PAPER}>
      <ProjectRepositories
        canEdit
        repos={[]}
        onChoose={nothing}
        onRemove={wait}
        picker={(empty) => (
          <RepositoryPickerInline github={inProject} fallback={empty} onSelect={wait} />
        )}
      />
      <ProjectInstructions instructions="" onOpenSettings={nothing} />
      <ProjectMemory canEdit files={[]} onChange={wait} />
    </div>
  ),
  'What was seen of a pull request': () => (
    <div data-wide="" className={PAPER}>
      <ProjectPrSnapshot record={pullRecord(AT)} canEdit canManage onRefresh={async (r) => r} />
    </div>
  ),
};
