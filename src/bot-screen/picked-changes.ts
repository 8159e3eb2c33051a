/** What a person picks on a screen that they lend: their choices, and never what they type. */
import type { ScreenChange } from '#backend/records/screen-call.ts';
import { screen } from '#src/bot-screen/screen.ts';

const PICKED = new Set([
  'switch',
  'checkbox',
  'select',
  'slider',
  'radio',
  'segmented-control',
  'toggle',
  'tabs',
]);
const QUIET_MS = 4_000;
const MOST = 10;

/** Sends them once the person has stopped for a few seconds. */
export function watchScreenChanges(send: (changes: ScreenChange[]) => void) {
  let held = new Map<string, ScreenChange>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const flush = () => {
    const changes = [...held.values()].filter(
      ({ value, previous }) => JSON.stringify(value) !== JSON.stringify(previous),
    );
    held = new Map();
    if (changes.length) send(changes.slice(0, MOST));
  };
  const leave = screen.subscribe(({ ref, component, label, key, value, previous, source }) => {
    if (source === 'agent' || !label || !PICKED.has(component)) return;
    // Opening a list and searching in it is no choice yet.
    if (key === 'open' || key === 'query') return;
    const id = `${ref}:${key}`;
    held.set(id, { label, key, value, previous: held.get(id)?.previous ?? previous });
    clearTimeout(timer);
    timer = setTimeout(flush, QUIET_MS);
  });
  return () => {
    leave();
    clearTimeout(timer);
    held.clear();
  };
}
