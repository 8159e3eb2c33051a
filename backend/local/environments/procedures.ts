/*
 * Answers the calls that list, make, attach, detach and change environments. Rights come first:
 * the require functions refuse by throwing, and the write that follows is left to the functions of
 * the environments module. Looking at a target takes no more than meeting it, while attaching to
 * it or detaching from it takes requireOwnTarget.
 */
import {
  attach,
  attachedTo,
  changeEnvironment,
  detach,
  makeEnvironment,
} from '#backend/local/environments/environments.ts';
import {
  holdsIn,
  mayUse,
  projectOf,
  requireEnvironment,
  requireMet,
  requireOwnTarget,
} from '#backend/local/environments/rights.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const environmentProcedures: Router<'environments'> = {
  list({ serverId }, call) {
    const { tables, me } = call;
    if (serverId) requireServer(tables, me, serverId);
    // Without a serverId, rows that belong to a server drop out, also those that the caller could
    // use there.
    return tables.environments
      .filter(
        (row) => row.name && !projectOf(row) && (!row.server_id || row.server_id === serverId),
      )
      .filter((row) => mayUse(call, row))
      .sort((a, b) => a.name.localeCompare(b.name))
      .map(({ id, name, server_id }) => ({ id, name, owner: server_id ? 'server' : 'person' }));
  },

  attached({ target }, call) {
    requireMet(call, target);
    const row = attachedTo(call.tables, target);
    return row ? { id: row.id } : null;
  },

  create({ serverId, name }, call) {
    const { tables, me } = call;
    if (serverId) {
      requireServer(tables, me, serverId);
      const may = holdsIn(call, serverId, 'environment') || holdsIn(call, serverId, 'connectors');
      if (!may) throw forbidden();
    }
    return { id: makeEnvironment(call, { name, server_id: serverId, by_id: me._id }).id };
  },

  global({ serverId }, call) {
    const target = `server:${serverId}`;
    requireOwnTarget(call, target);
    const known = attachedTo(call.tables, target);
    // Asked again, it answers with what is attached already, so repeating the call makes no second
    // environment.
    if (known) return { id: known.id };
    const fields = { name: 'Global', server_id: serverId, by_id: call.me._id };
    const row = makeEnvironment(call, fields);
    attach(call, target, row);
    return { id: row.id };
  },

  attach({ id, target }, call) {
    const serverId = requireOwnTarget(call, target);
    const row = requireEnvironment(call, id);
    // A server's own stay with it, and what everybody there gets is never one person's.
    const fits = row.server_id ? row.server_id === serverId : !target.startsWith('server:');
    // Undefined means that it is no project's own setup. One with home project:7 fits the target
    // project:7 and is refused for project:8.
    const isAtHome = [undefined, target].includes(projectOf(row));
    if (!fits || !isAtHome || !mayUse(call, row)) {
      throw forbidden("You can't use that environment here.");
    }
    attach(call, target, row);
  },

  detach({ target }, call) {
    requireOwnTarget(call, target);
    detach(call, target);
  },

  update({ id, ...change }, call) {
    // Passing requireEnvironment proves only that the caller may know of it, which somebody who
    // merely meets its project may too.
    changeEnvironment(call, requireEnvironment(call, id), change);
  },
};
