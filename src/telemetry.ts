/** Product analytics, where the backend asks for them. No text of the person's ever leaves the page. */

import type { TelemetryConfig } from '#backend/records/telemetry.ts';
import { createSignal } from '#common/signal.ts';

const person = createSignal<string | undefined>();
let analytics: ReturnType<typeof startAnalytics> | undefined;
let latest = 0;

/** Hears under which id the analytics know who is signed in. */
export const onPerson = person.listen;

async function startAnalytics(key: string, host: string | undefined) {
  // The build that brings its recorder along, since the page loads no code from outside.
  const { default: posthog } = await import('posthog-js/dist/module.full.no-external');
  posthog.init(key, {
    api_host: host,
    person_profiles: 'identified_only',
    capture_pageview: 'history_change',
    disable_external_dependency_loading: true,
    mask_all_text: true,
    mask_all_element_attributes: true,
    // It may say what somebody was refused, in their words.
    enable_recording_console_log: false,
    session_recording: { maskAllInputs: true, maskTextSelector: '*' },
  });
  return posthog;
}

/** Run on every change of who is signed in; `load` gives the backend's configuration. */
export async function syncTelemetry(
  signedIn: boolean,
  load: () => Promise<TelemetryConfig | null>,
) {
  const mine = ++latest;
  // A backend that wants nothing may also answer with nothing.
  const config: TelemetryConfig = (await load().catch(() => undefined)) ?? {};
  if (config.posthogKey) analytics ??= startAnalytics(config.posthogKey, config.posthogHost);
  const client = await analytics;
  // Somebody else signed in or out meanwhile.
  if (mine !== latest) return;

  const personId = signedIn ? config.distinctId : undefined;
  if (personId) client?.identify(personId);
  else client?.reset();
  if (config.environment) client?.register({ environment: config.environment });
  person.emit(personId);
}
