/** Environments, and what they are attached to. */
import { isDeepStrictEqual } from 'node:util';
import type { z } from 'zod';
import { keptUrl } from '#backend/local/connectors/own-address.ts';
import {
  type EnvironmentPart,
  mayChange,
  projectOf,
  readTarget,
} from '#backend/local/environments/rights.ts';
import type { EnvironmentRow } from '#backend/local/environments/tables.ts';
import { toldEnvironment } from '#backend/local/environments/told.ts';
import { withVariables } from '#backend/local/environments/variables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { forbidden, Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { environmentChange } from '#backend/procedures/environments.ts';
import type { ConnectorLink } from '#backend/records/environment.ts';
import { cleanHost, cleanPlugin } from '#common/environment.ts';
import { freeSlug, slugOf } from '#common/slug.ts';

type Change = z.output<z.ZodObject<typeof environmentChange>>;

/**
 * makeEnvironment spreads this shallowly, so new rows share these very lists. Put a new list in a
 * row's place for one, as changeEnvironment does, and never alter one where it stands.
 */
export const EMPTY = {
  network: 'limited',
  packageManagers: true,
  domains: [],
  setup: '',
  plugins: [],
  connectors: [],
} satisfies Partial<EnvironmentRow>;

/**
 * Serves both as the key of an attachment and as the id of a project's own setup, which is why
 * setupOf can look up the same text in two tables.
 */
export const projectTarget = (groupId: string) => `project:${groupId}`;

export const attachedTo = ({ attached, environments }: Tables, target: string) =>
  environments.get(attached.get(target)?.environment_id ?? '');

/** What a project runs with: what is attached to it, or else its own setup, if it has any yet. */
export const setupOf = (tables: Tables, groupId: string): EnvironmentRow | undefined =>
  attachedTo(tables, projectTarget(groupId)) ?? tables.environments.get(projectTarget(groupId));

export function makeEnvironment(
  backend: Backend,
  fields: Pick<EnvironmentRow, 'name' | 'server_id' | 'by_id'> & Partial<EnvironmentRow>,
): EnvironmentRow {
  const { environments } = backend.tables;
  // Slugs need to differ only among rows with the same server_id, so two servers may each have the
  // same one.
  const isTaken = (slug: string) =>
    // That is the server's own.
    slug === 'global' ||
    environments.find((one) => one.server_id === fields.server_id && one.slug === slug);
  // The caller's fields come last and win over the id and slug made here, so a row can be given a
  // fixed id.
  const row: EnvironmentRow = {
    ...EMPTY,
    id: crypto.randomUUID(),
    slug: freeSlug(slugOf(fields.name, 'environment'), isTaken),
    ...fields,
  };
  environments.set(row.id, row);
  tellEnvironment(backend, row);
  return row;
}

export function attach(backend: Backend, target: string, row: EnvironmentRow) {
  backend.tables.attached.set(target, { environment_id: row.id });
  tellTarget(backend, target);
}

/** Has something run with its own setup again, as that was left. */
export function detach(backend: Backend, target: string) {
  // A project's own environment is attached by name if there is one. Without it the entry goes,
  // and setupOf falls back to the row whose id is the target itself.
  const { attached, environments } = backend.tables;
  const own = environments.find((row) => projectOf(row) === target);
  if (own) attached.set(target, { environment_id: own.id });
  else attached.delete(target);
  tellTarget(backend, target);
}

/** Changes what the person may change of it, or nothing. */
export function changeEnvironment(call: Call, row: EnvironmentRow, change: Change) {
  const { connectors, before, ...others } = change;
  const part = (needed: boolean, name: EnvironmentPart) => {
    if (needed && !mayChange(call, row, name)) throw forbidden();
  };
  // Connectors have a right of their own; everything else needs the one for the environment. Both
  // are asked before anything is stored, so a change that mixes them is refused whole if either is
  // missing.
  part(
    Object.values(others).some((value) => value !== undefined),
    'environment',
  );
  part(connectors !== undefined, 'connectors');
  const told = toldEnvironment(call, row);
  // `before` holds what the person saw of the lists. Laid over the present state it must change
  // nothing: if it says domains ['a.com'] and the row now has ['a.com', 'b.com'], the change is
  // refused. Without `before` nothing is compared.
  if (!isDeepStrictEqual({ ...told, ...before }, told)) {
    throw new Refusal(409, 'LISTS_CHANGED', 'Somebody has changed this meanwhile.');
  }
  const { variables, ...fields } = others;
  const { domains, plugins } = fields;
  // Later spreads win: the cleaned lists have to follow `fields`, which still holds them as they
  // were typed.
  const next = {
    ...(variables === undefined ? row : withVariables(call, row, variables)),
    ...fields,
    ...(domains && { domains: cleaned(domains, cleanHost, 'a domain') }),
    ...(plugins && { plugins: cleaned(plugins, cleanPlugin, 'a repository') }),
    ...(connectors && { connectors: keptLinks(call, connectors) }),
  };
  call.tables.environments.set(row.id, next);
  for (const { name, url } of row.connectors) {
    // What somebody signed in to there belongs to that address.
    const isKept = next.connectors.some((one) => one.name === name && one.url === url);
    // The key is made of the environment's id and the connector's name, so one that is only
    // renamed loses its state too.
    if (!isKept) call.tables.connectors.delete(`${row.id}/${name}`);
  }
  tellEnvironment(call, next);
}

function cleaned(
  texts: readonly string[],
  clean: (text: string) => string | undefined,
  what: string,
): string[] {
  // One bad entry refuses the whole list, before changeEnvironment stores the row.
  const kept = texts.map((text) => {
    const found = clean(text);
    if (found === undefined) throw new Refusal(400, 'BAD_REQUEST', `${text} isn’t ${what}.`);
    return found;
  });
  // Doubles are dropped after cleaning, so two spellings that clean to the same text leave one
  // entry.
  return [...new Set(kept)];
}

function keptLinks(call: Call, links: readonly ConnectorLink[]): ConnectorLink[] {
  const names = new Set(links.map(({ name }) => name.toLowerCase()));
  // Names that differ only in case count as the same: 'Docs' and 'docs' leave one name for two
  // links. They are stored as they were written.
  if (names.size < links.length) {
    throw new Refusal(409, 'NAME_TAKEN', 'Two connectors can’t have the same name.');
  }
  return links.map(({ name, url }) => ({ name, url: keptUrl(call, url) }));
}

/** Tells everybody who sees what runs with it. */
export function tellEnvironment(backend: Backend, { id, server_id, by_id }: EnvironmentRow) {
  const { hub, tables } = backend;
  const owner = server_id ? `server:${server_id}` : `user:${by_id}`;
  hub.fire(`environments:${id}`, `environments:${owner}`);
  for (const [target, { environment_id }] of tables.attached) {
    if (environment_id === id) tellTarget(backend, target);
  }
  // A project's own setup can be in use through setupOf with no attachment, which the loop above
  // would miss.
  if (id.startsWith('project:')) tellTarget(backend, id);
}

function tellTarget(backend: Backend, target: string) {
  backend.hub.fire(`environments:target:${target}`);
  const { kind, id } = readTarget(target);
  if (kind === 'project') tellProject(backend, id);
}

function dropEnvironment(backend: Backend, row: EnvironmentRow) {
  const { environments, connectors, secrets, attached } = backend.tables;
  // The row has to go before the detaching below: detach looks here for a project's own
  // environment and could otherwise attach this very one again.
  environments.delete(row.id);
  for (const [key, { environment_id }] of connectors) {
    if (environment_id === row.id) connectors.delete(key);
  }
  for (const { id, environment_id } of secrets.values()) {
    if (environment_id === row.id) secrets.delete(id);
  }
  for (const [target, { environment_id }] of attached) {
    // Detached instead of just deleted, so that a project gets its own setup back and those who
    // see it are told.
    if (environment_id === row.id) detach(backend, target);
  }
  tellEnvironment(backend, row);
}

/** What belongs to a server, project, bot or person that is gone goes with them. */
export function forgetEnvironments(backend: Backend, goneId: string) {
  const { environments, attached } = backend.tables;
  // The id comes without its kind, so each kind is tried.
  const targets = ['project', 'server', 'user'].map((kind) => `${kind}:${goneId}`);
  // Goes first, so that isUsed below no longer counts what the gone one was attached to.
  for (const target of targets) if (attached.has(target)) attached.delete(target);
  const isUsed = (id: string) => attached.find(({ environment_id }) => environment_id === id);
  // Goes through a copy, as dropEnvironment deletes from the table meanwhile.
  for (const row of [...environments.values()]) {
    const { id, server_id, by_id, home = '' } = row;
    // A server's environments outlive the person who made them; those without a server go with
    // that person. One whose home is gone stays while something else uses it: made in project p
    // and attached to project q too, it survives p.
    const isGone =
      server_id === goneId ||
      (!server_id && by_id === goneId) ||
      targets.includes(id) ||
      (targets.includes(home) && !isUsed(id));
    if (isGone) dropEnvironment(backend, row);
  }
}

/** Who leaves a server takes along what is theirs, with all that it is signed in to. */
export function takeAlong(backend: Backend, personId: string, serverId: string) {
  const { tables } = backend;
  // A copy again, because detach sets and deletes entries on the way.
  for (const [target, { environment_id }] of [...tables.attached]) {
    const row = tables.environments.get(environment_id);
    const { kind, id } = readTarget(target);
    const isThere = kind === 'project' && tables.channels.get(id)?.server_id === serverId;
    // Only the person's own environments are taken off that server's projects. The rows themselves
    // stay, along with their secrets and connectors, and the projects go back to their own setup.
    if (isThere && row && !row.server_id && row.by_id === personId) detach(backend, target);
  }
}
