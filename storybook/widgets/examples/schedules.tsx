/*
 * Shows the scheduling form and the list of past and pending requests. `Form` keeps a live draft,
 * so the fields can be edited, while the list is drawn from `ROWS`, built once through `row`.
 * Submitting, opening and cancelling do nothing.
 */
import { useState } from 'react';
import type { ScheduleRow } from '#backend/records/schedule.ts';
import {
  emptyDraft,
  ScheduleForm,
} from '#storybook/src/components/app/group-schedules/schedule-form.tsx';
import { ScheduleHistory } from '#storybook/src/components/app/group-schedules/schedule-history.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const nothing = () => {};
/**
 * The 2 is March. 14:30 UTC is the same moment as the 09:30 at offset -05:00 in `row`, so both
 * must be changed together.
 */
const AT = Date.UTC(2026, 2, 9, 14, 30);

/**
 * `more` is spread last, so it overrides the defaults. Each call makes a new id, which is why the
 * rows are built outside rendering.
 */
const row = (more: Partial<ScheduleRow>): ScheduleRow => ({
  id: crypto.randomUUID(),
  target: 'Heron',
  state: 'pending',
  resolved: '2026-03-09T09:30-05:00[America/Chicago]',
  timeZone: 'America/Chicago',
  text: 'Count the chairs before anybody sits down.',
  canCancel: false,
  ...more,
});

/**
 * The first row keeps the default 'pending' state although its last run was skipped; it is also
 * the only one that can be cancelled.
 */
const ROWS = [
  row({
    repeat: 'daily',
    lastAt: AT,
    lastState: 'skipped',
    lastReason: 'The bot was still at work.',
    canCancel: true,
  }),
  row({
    state: 'dispatched',
    outcome: { state: 'finished', replyId: 'reply', occurrenceAt: AT },
  }),
  row({ state: 'invalidated', reason: 'Bot work was paused.' }),
];

/**
 * A component of its own, because the draft needs a hook. `onChange` delivers only the changed
 * fields, which are laid over the current draft so that the others survive.
 */
function Form() {
  const [draft, setDraft] = useState({ ...emptyDraft(), daily: true });
  return (
    <ScheduleForm
      bots={[{ id: 'heron', name: 'Heron' }]}
      draft={draft}
      busy={false}
      onChange={(change) => setDraft({ ...draft, ...change })}
      onSubmit={nothing}
      onNew={nothing}
    />
  );
}

export const examples: Examples = {
  'Scheduling a request': () => (
    <div className="w-120 max-w-full">
      <Form />
    </div>
  ),
  'Scheduled requests': () => (
    <div className="w-120 max-w-full">
      <ScheduleHistory rows={ROWS} busy={false} onOpen={nothing} onCancel={nothing} />
    </div>
  ),
};
