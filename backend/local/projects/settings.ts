/** What the people and bots of a project share: its goal, how they work, and what they work with. */
import {
  attach,
  attachedTo,
  changeEnvironment,
  EMPTY,
  makeEnvironment,
  projectTarget,
  tellEnvironment,
} from '#backend/local/environments/environments.ts';
import { mayChange } from '#backend/local/environments/rights.ts';
import type { EnvironmentRow } from '#backend/local/environments/tables.ts';
import { coordinatorRole } from '#backend/local/projects/make-project.ts';
import { changeProject } from '#backend/local/projects/procedures.ts';
import { accessOf, NO_MODELS } from '#backend/local/projects/read-settings.ts';
import { requireProject } from '#backend/local/projects/rights.ts';
import { endSchedules } from '#backend/local/schedules/end-schedules.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { tellBot } from '#backend/local/shared/bots.ts';
import { forbidden, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { cleanHost } from '#common/environment.ts';
import { stableKey } from '#realtime/stable-key.ts';

/**
 * Each procedure begins with `requireProject`, which refuses whoever may not work on the project
 * before anything is read or written. Changes to the project's row then go through
 * `changeProject`, while environments and secrets have their own tables and are announced with
 * `tellEnvironment` or by `changeEnvironment`.
 */
export const projectSettings: Router<'projects'> = {
  setGoal({ groupId, purpose }, call) {
    // The old goal has to be read before the change: only a prompt that still equals the role made
    // from it is replaced.
    const { coordinator_id, purpose: before } = requireProject(call, groupId);
    const { bots } = call.tables;
    // Somebody may have given it other words.
    if (bots.get(coordinator_id)?.prompt === coordinatorRole(before)) {
      tellBot(call, bots.patch(coordinator_id, { prompt: coordinatorRole(purpose) }));
    }
    // What was scheduled goes on, with the new goal.
    changeProject(call, groupId, { purpose });
  },

  context({ groupId, instructions, expectedEpoch }, call) {
    const { epoch = 0 } = requireProject(call, groupId);
    // Keeps one person from overwriting another's text unseen. If two open it at epoch 3, the
    // first to save makes it 4, and the second, still sending 3, gets the 409. A project without
    // an epoch counts as 0.
    if (epoch !== expectedEpoch) {
      throw new Refusal(
        409,
        'CONTEXT_CHANGED',
        'Somebody has changed what this project’s bots go by. Look at it, then save again.',
      );
    }
    // Unlike a new goal, new instructions end what was scheduled. This comes after the epoch
    // check, so a refused save leaves the schedules alone.
    endSchedules(call, groupId);
    changeProject(call, groupId, {
      instructions: { text: instructions, by_id: call.me._id, at: call.now() },
      epoch: epoch + 1,
    });
  },

  setModels({ groupId, coordinator, threads, effort }, call) {
    const { models = NO_MODELS } = requireProject(call, groupId);
    // `models` is written as a whole, so what wasn't sent is filled in from before. Only undefined
    // means not sent: null is a value of its own and replaces the old one, which `??` would not
    // allow.
    changeProject(call, groupId, {
      models: {
        coordinator: coordinator === undefined ? models.coordinator : coordinator,
        threads: threads === undefined ? models.threads : threads,
        effort: {
          coordinator:
            effort?.coordinator === undefined ? models.effort.coordinator : effort.coordinator,
          threads: effort?.threads === undefined ? models.effort.threads : effort.threads,
        },
      },
    });
  },

  setAlwaysPr({ groupId, on }, call) {
    requireProject(call, groupId);
    // Access to repositories is needed for switching this off as well as on.
    if (!accessOf(call, groupId).repos) throw forbidden();
    changeProject(call, groupId, { always_pr: on });
  },

  setEnvironment({ groupId, ...change }, call) {
    requireProject(call, groupId);
    const { tables } = call;
    const attached = attachedTo(tables, projectTarget(groupId));
    const own = attached ?? ensureOwnSetup(call, groupId);
    // Connectors are signed in for an environment: with the first of them, it gets one.
    const isFirst = !attached && !!change.connectors?.length;
    // `nameSetup` deletes the old row and returns its successor, so the change has to go to the
    // row it returns.
    changeEnvironment(call, isFirst ? nameSetup(call, groupId, own) : own, change);
  },

  addSecret({ groupId, value, ...fields }, call) {
    requireProject(call, groupId);
    const { tables, safe } = call;
    const row = requireSecretsOf(call, groupId);
    const { header, prefix } = fields;
    // The header name needs at least one character and takes no spaces: `X-Key` passes, `X Key`
    // doesn't. Prefix and value may hold only printable ASCII, which keeps out line breaks that
    // would end the header early.
    if (!/^[!#$%&'*+.^_`|~\w-]+$/.test(header) || !/^[ -~]*$/.test(prefix + value)) {
      throw new Refusal(400, 'BAD_SECRET', 'A header takes only plain letters, digits and signs.');
    }
    // One bad host refuses the whole secret before anything is stored. What is kept is the cleaned
    // form, which the comparison below relies on too.
    const hosts = fields.hosts.map((host) => {
      const kept = cleanHost(host);
      if (!kept) throw new Refusal(400, 'BAD_SECRET', `${host} isn’t a host.`);
      return kept;
    });
    // Has the shape of a stored row without `id` and `sealed`, so that both can be compared by
    // `stableKey`. A sealed value is opened only where all else matches.
    const secret = { ...fields, hosts, environment_id: row.id };
    // The first try has done it, and only its answer was lost.
    const isThere = tables.secrets.find(
      ({ id: _, sealed, ...other }) =>
        stableKey(other) === stableKey(secret) && safe.open(sealed) === value,
    );
    if (isThere) return;
    const id = crypto.randomUUID();
    tables.secrets.set(id, { ...secret, id, sealed: safe.seal(value) });
    tellEnvironment(call, row);
  },

  removeSecret({ groupId, id }, call) {
    requireProject(call, groupId);
    const row = requireSecretsOf(call, groupId);
    // Whoever asks for it again has lost the answer.
    if (call.tables.secrets.get(id)?.environment_id !== row.id) return;
    call.tables.secrets.delete(id);
    tellEnvironment(call, row);
  },
};

/**
 * The right is checked against a row, so a project without an attached environment gets its own
 * setup first if it has none yet.
 */
function requireSecretsOf(call: Call, groupId: string): EnvironmentRow {
  const row = attachedTo(call.tables, projectTarget(groupId)) ?? ensureOwnSetup(call, groupId);
  if (!mayChange(call, row, 'secrets')) throw forbidden();
  return row;
}

/** The setup of a project that no environment is attached to, made with its first change. */
function ensureOwnSetup({ tables, me }: Call, groupId: string): EnvironmentRow {
  // The project's target serves as the row's id, so there is at most one such setup for each
  // project and later calls find it again.
  const id = projectTarget(groupId);
  const known = tables.environments.get(id);
  if (known) return known;
  const server_id = tables.channels.get(groupId)?.server_id ?? '';
  const row: EnvironmentRow = { ...EMPTY, id, name: '', slug: '', server_id, by_id: me._id };
  tables.environments.set(id, row);
  return row;
}

/** Makes of a project's own setup an environment that is called like it. */
function nameSetup(call: Call, groupId: string, { id, slug: _, ...own }: EnvironmentRow) {
  const { tables } = call;
  if (!mayChange(call, { ...own, id, slug: '' }, 'connectors')) throw forbidden();
  const name = tables.channels.get(groupId)?.name ?? 'Project';
  const row = makeEnvironment(call, { ...own, name, home: projectTarget(groupId) });
  // Secrets point to their environment by id. They move to the new row before the old one is
  // deleted, or they would be left pointing to nothing.
  for (const secret of tables.secrets.filter(({ environment_id }) => environment_id === id)) {
    tables.secrets.set(secret.id, { ...secret, environment_id: row.id });
  }
  tables.environments.delete(id);
  attach(call, projectTarget(groupId), row);
  return row;
}
