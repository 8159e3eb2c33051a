/** The settings of a project, bound to the backend. */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { Environment, EnvironmentLists } from '#backend/records/environment.ts';
import type { Project } from '#backend/records/project.ts';
import type { Answer } from '#realtime/procedure-types.ts';
import { RpcError } from '#realtime/rpc.ts';
import { WalletPage } from '#src/billing/wallet/wallet.tsx';
import { seesConnectors } from '#src/connectors/connections-page.tsx';
import { editLists } from '#src/connectors/edit-lists.ts';
import { checkUnknownConnectors, projectConnectors } from '#src/connectors/project-connectors.ts';
import { unsavedTextsOf } from '#src/drafts/unsaved-texts.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { type QueryResult, useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { attachNewEnvironment } from '#src/project-settings/new-environment.ts';
import { refetchProject, useProject } from '#src/projects/use-project.ts';
import { openSettings } from '#src/settings-state.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { isPrivateChannel } from '#src/workspace/place-store.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import type { EnvironmentSettings } from '#storybook/src/components/app/project-settings/environment-settings.ts';
import { ProjectSettings } from '#storybook/src/components/app/project-settings/project-settings.tsx';
import { UnsavedTextsContext } from '#storybook/src/components/app/use-unsaved-text.ts';
import { offerHomelessWords } from '#storybook/src/lib/offer-words.ts';

type GroupProps = { groupId: string; onClose: () => void };

export const openProjectSettings = (groupId: string) => openDialog(SettingsOfProject, { groupId });

function SettingsOfProject({ groupId, onClose }: GroupProps) {
  // This is undefined until the answer has come, which mustn't close the dialog, and null when
  // there is no such project for this person.
  const project = useProject(groupId, ({ data }) => data);
  const name = useProject(groupId, (view) => view.name);
  // Kept for as long as the group is the same, so the fields get the same store of unsaved texts
  // with every render.
  const unsaved = useMemo(() => unsavedTextsOf(groupId), [groupId]);
  // It may have gone, or isn't there for this person any more.
  useCloseWithout(project !== null && (project === undefined || name), () => {
    // The fields go with the dialog, so the words that weren't saved are handed over before it
    // closes.
    offerHomelessWords(unsaved.words());
    onClose();
  });
  return (
    project && (
      <UnsavedTextsContext value={unsaved}>
        <Open project={project} name={name} groupId={groupId} onClose={onClose} />
      </UnsavedTextsContext>
    )
  );
}

type OpenProps = GroupProps & { project: Project; name: string };

/**
 * Brings the queries together and gives the dialog its values and its ways to save. The usage is
 * asked for only while its tab is open, and the connectors only when an environment is attached.
 */
function Open({ project, name, groupId, onClose }: OpenProps) {
  const { serverId, canEdit, canManage, purpose, instructions, instructionsBy } = project;
  const { models, alwaysPr, access, repository, repos } = project;
  const [tab, setTab] = useState('general');
  const environmentId = project.environmentRef?.id ?? '';
  const catalogue = useQuery('bots.models');
  const usage = useQuery('projects.usage', { groupId }, { enabled: tab === 'usage' });
  const choices = useQuery('environments.list', { serverId });
  const list = useQuery(
    'connectors.list',
    { environmentId, serverId },
    { enabled: !!environmentId },
  );
  // A query that has data is left out, so the notice is about settings that can't be shown at all.
  const missing = [catalogue, usage, choices, list].filter(({ data }) => data === undefined);
  const retry = useRetry(...missing);
  const manages = usePlace(seesConnectors);
  const environment = environmentOf({ groupId, project, choices, list, manages, onClose });
  const instruct = useInstructions(groupId, project);
  // The effect below gets the newest environment through this without depending on it. The object
  // is new with each render, so as a dependency it would start the check every time.
  const checkConnectors = useEffectEvent(() => environment?.checkConnectors());
  const listed = list.data;
  useEffect(() => {
    if (tab === 'plugins' && listed) checkConnectors();
  }, [tab, listed]);

  // The project is fetched again before the save counts as done, so a field doesn't fall back to
  // the old value in between. A call that fails skips this.
  const save = (call: Promise<unknown>) => saying(call.then(() => refetchProject(groupId)));

  return (
    <ProjectSettings
      open
      notice={retry.failed && <LoadFailedLine what="all of these settings" {...retry} />}
      onOpenChange={(open) => open || onClose()}
      isPrivate={usePlace((place) => isPrivateChannel(place, groupId))}
      name={name}
      goal={purpose}
      instructions={instructions}
      instructionsBy={instructionsBy}
      canEdit={canEdit}
      onSaveName={
        canManage
          ? (next) => saying(rpc.channels.rename({ serverId, channelId: groupId, name: next }))
          : undefined
      }
      onSaveGoal={(next) => save(rpc.projects.setGoal({ groupId, purpose: next }))}
      onBeginInstructions={instruct.begin}
      onSaveInstructions={instruct.save}
      models={
        catalogue.data && {
          ...models,
          options: catalogue.data.models,
          onSave: (role, model) => save(rpc.projects.setModels({ groupId, [role]: model })),
          onSaveEffort: (role, effort) =>
            save(rpc.projects.setModels({ groupId, effort: { [role]: effort } })),
        }
      }
      pullRequests={
        repository || repos.length
          ? {
              always: alwaysPr,
              locked: !access.repos,
              onSave: (on) => save(rpc.projects.setAlwaysPr({ groupId, on })),
            }
          : undefined
      }
      usage={usage.data}
      onTab={setTab}
      environment={environment}
      wallet={<WalletPage walletId={`project:${groupId}`} />}
    />
  );
}

/** They replace only those that somebody had before them when they began to write. */
function useInstructions(groupId: string, project: Project) {
  // Holds the version that the writer has seen. Its epoch is sent with a save, so it must not
  // follow the project by itself when others change it.
  const begunOn = useRef(project);
  return {
    begin() {
      begunOn.current = project;
    },
    save: (instructions: string) =>
      saying(
        (async () => {
          try {
            await replaceInstructions(groupId, instructions, begunOn);
          } finally {
            // Also runs after a refusal, so that the page shows what somebody else wrote by the
            // time the failure is told.
            await refetchProject(groupId);
          }
        })(),
      ),
  };
}

/**
 * Saves with the epoch in begunOn, and looks at the newest version if that epoch is outdated.
 * Begun at epoch 4 with text A: if epoch 6 holds A again, it retries with 6. If epoch 5 holds B,
 * it fails, but begunOn is now at 5, so the next save replaces B.
 */
async function replaceInstructions(
  groupId: string,
  instructions: string,
  begunOn: { current: Pick<Project, 'epoch' | 'instructions'> },
): Promise<void> {
  try {
    const expectedEpoch = begunOn.current.epoch;
    await rpc.projects.context({ groupId, instructions, expectedEpoch });
  } catch (failure) {
    if (!(failure instanceof RpcError) || failure.code !== 'CONTEXT_CHANGED') throw failure;
    const newest = await rpc.projects.get({ groupId });
    // Saved before, and only the answer got lost.
    if (newest?.instructions === instructions) return;
    // Taken before begunOn moves on, or the check below would compare the newest version with
    // itself.
    const known = begunOn.current;
    if (newest) begunOn.current = newest;
    // Somebody has changed them and put them back: nothing of theirs gets lost.
    if (newest?.instructions === known.instructions && newest.epoch !== known.epoch) {
      // This is reached only when the epoch has moved, so the same request is never repeated
      // unchanged.
      return replaceInstructions(groupId, instructions, begunOn);
    }
    // They have been told: saving again is meant.
    throw failure;
  }
}

/**
 * Picks the parts that are edited as lists. The setup script isn't among them and is saved as a
 * whole.
 */
const listsOf = ({ domains, variables, plugins, connectors }: Environment): EnvironmentLists => ({
  domains,
  variables,
  plugins,
  connectors,
});

type EnvironmentProps = GroupProps & {
  project: Project;
  choices: QueryResult<Answer<'environments.list'>>;
  list: QueryResult<Answer<'connectors.list'>>;
  /** The person can go to the server's own connectors. */
  manages: boolean;
};

/**
 * Builds what the dialog needs for the environment and its connectors. It gives undefined for a
 * project that comes without an environment, and Open then has nothing to check.
 */
function environmentOf({
  groupId,
  project: { serverId, environment, environmentRef, secrets, access },
  choices,
  list,
  manages,
  onClose,
}: EnvironmentProps): (EnvironmentSettings & { checkConnectors(): void }) | undefined {
  if (!environment) return;
  const environmentId = environmentRef?.id ?? '';

  const target = `project:${groupId}`;
  // A change can affect both the project and the connectors found for its environment. Without an
  // attached environment that list isn't queried, so there is nothing to fetch again.
  const refresh = () =>
    Promise.all([refetchProject(groupId), environmentId ? list.refetch() : undefined]);
  const save = (call: Promise<unknown>) => saying(call.then(refresh));
  // Asks the backend instead of using the project of this render, which may be outdated when an
  // edit is made.
  async function now(): Promise<{ environment: Environment; id: string }> {
    const project = await rpc.projects.get({ groupId });
    if (!project?.environment) throw new Error('This project isn’t there any more.');
    return { environment: project.environment, id: project.environmentRef?.id ?? '' };
  }
  const change = (fields: Partial<Environment>) =>
    rpc.projects.setEnvironment({ groupId, ...fields });
  // An edit starts from what this render shows, and read fetches what stands now, so that changes
  // others have made since can be kept.
  const lists = {
    known: listsOf(environment),
    read: async () => listsOf((await now()).environment),
    save: change,
  };

  const { data } = list;
  return {
    value: environment,
    secrets,
    access,
    onSave: (fields) => save(change(fields)),
    onEdit: (edit) => save(editLists(lists, edit)),
    onAddSecret: (secret) => save(rpc.projects.addSecret({ groupId, ...secret })),
    onRemoveSecret: (id) => save(rpc.projects.removeSecret({ groupId, id })),
    picker: {
      current: environmentRef,
      options: choices.data ?? [],
      // An empty id stands for the project's own setup, so picking it detaches the environment.
      onPick: (id) =>
        save(id ? rpc.environments.attach({ id, target }) : rpc.environments.detach({ target })),
      // The choices are fetched again before the project is, so the new environment is already
      // among the options when the project names it as its own.
      onCreate: (name) =>
        save(attachNewEnvironment({ serverId, name, target }).then(choices.refetch)),
    },
    connectors: projectConnectors({
      environmentId,
      // Looked up when it is needed, because an environment may have been attached since this
      // render.
      findId: async () => (await now()).id,
      items: environmentId ? data?.connectors : [],
      level:
        data && environmentRef
          ? {
              name: data.level === 'global' ? 'Global' : environmentRef.name,
              slug: data.level,
            }
          : undefined,
      global: data?.global && {
        items: data.global.connectors,
        onManage: manages
          ? () => {
              onClose();
              openSettings('server-connections', 'server-connectors');
            }
          : undefined,
      },
      edit: (edit) => editLists(lists, edit),
      refresh,
    }),
    // Nobody waits for this check. Open starts it when the plugins tab is open and the list is
    // there, and it gets refresh to bring in what has changed.
    checkConnectors: () => void checkUnknownConnectors(environmentId, data?.connectors, refresh),
  };
}
