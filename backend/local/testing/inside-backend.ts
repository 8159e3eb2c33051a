import { features } from '#backend/local/features.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import type { BackendOptions } from '#backend/local/start-backend.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

/** A backend whose time the test holds, with what its features work with. */
export async function insideBackend(options: BackendOptions = {}) {
  let inside: Backend | undefined;
  const probe: Feature = {
    start(backend) {
      inside = backend;
      return {};
    },
  };
  const clock = { now: options.now?.() ?? Date.now() };
  const backend = await newBackend({
    ...options,
    now: () => clock.now,
    features: { ...(options.features ?? features), probe },
  });
  if (!inside) throw new Error('The features were not started');
  return { ...backend, inside, clock };
}
