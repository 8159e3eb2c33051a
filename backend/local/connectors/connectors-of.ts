import { createServices } from '#backend/local/connectors/services.ts';
import { createSignIns } from '#backend/local/connectors/sign-in.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

type Connectors = ReturnType<typeof createConnectors>;

function createConnectors(backend: Backend) {
  const signIns = createSignIns(backend);
  return { signIns, services: createServices(backend, signIns) };
}

const all = new WeakMap<Backend['tables'], Connectors>();

/** Bots and people ask through the same: who renews a sign-in does so for all. */
export function connectorsOf(backend: Backend): Connectors {
  const known = all.get(backend.tables);
  if (known) return known;
  const made = createConnectors(backend);
  all.set(backend.tables, made);
  return made;
}
