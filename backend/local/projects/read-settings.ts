/** What the people and bots of a project share, as one of them sees it. */
import { EMPTY, setupOf } from '#backend/local/environments/environments.ts';
import { holdsIn, mayChange, projectOf } from '#backend/local/environments/rights.ts';
import { toldEnvironment } from '#backend/local/environments/told.ts';
import { authorName } from '#backend/local/people/people.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { isPermitted } from '#backend/local/shared/rights.ts';
import type { Project, ProjectModels } from '#backend/records/project.ts';

/**
 * Stands in for a project that has chosen no models. Projects without a choice share this one
 * object, so it must not be changed in place.
 */
export const NO_MODELS: ProjectModels = {
  coordinator: null,
  threads: null,
  effort: { coordinator: null, threads: null },
};

/** What the person may change of a project. */
export function accessOf(call: Call, groupId: string): Project['access'] {
  const { tables, me } = call;
  const edits = mayEdit(tables, me._id, groupId);
  const serverId = tables.channels.get(groupId)?.server_id ?? '';
  const row = setupOf(tables, groupId);
  // The right to edit the project comes first. After that, a project with a setup is judged by
  // that setup, and one without by what the person holds on the server.
  const may = (part: 'secrets' | 'connectors') =>
    edits && (row ? mayChange(call, row, part) : holdsIn(call, serverId, part));
  return {
    environment: edits && holdsIn(call, serverId, 'environment'),
    secrets: may('secrets'),
    connectors: may('connectors'),
    repos: edits && isPermitted(tables, me, groupId, 'can_manage_github'),
  };
}

/**
 * Gathers the part of a project that readProject spreads into its result. The defaults apply to
 * fields missing from the row.
 */
export function readSettings(call: Call, project: ProjectRow) {
  const { tables } = call;
  const { id, instructions, epoch = 0, models = NO_MODELS, always_pr = false } = project;
  const row = setupOf(tables, id);
  // Only a setup with a name can be referred to. The own flag is added when the setup belongs to a
  // project.
  const ref = row?.name
    ? {
        ...{ id: row.id, name: row.name, canEdit: mayChange(call, row, 'environment') },
        ...(projectOf(row) && { own: true }),
      }
    : undefined;
  // Secrets are listed for the setup in use without their sealed content, so a reader learns that
  // they exist but not what they hold. With no setup, the environment is the empty one.
  return {
    instructions: instructions?.text ?? '',
    ...(instructions && {
      instructionsBy: { name: authorName(tables, instructions.by_id), at: instructions.at },
    }),
    epoch,
    models,
    alwaysPr: always_pr,
    access: accessOf(call, id),
    environment: row ? toldEnvironment(call, row) : { ...EMPTY, variables: '' },
    ...(ref && { environmentRef: ref }),
    secrets: tables.secrets
      .filter(({ environment_id }) => environment_id === row?.id)
      .map(({ environment_id: _, sealed: __, ...secret }) => secret),
  } satisfies Partial<Project>;
}
