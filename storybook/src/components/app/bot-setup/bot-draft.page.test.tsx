/*
 * Mounts the draft panel in a real browser page and plays fills into it through an agent, while
 * gestures stand for the person. A small wrapper owns the unsaved changes, as the panel expects of
 * its parent. Each update passes the earlier fills again plus a new one, and only ids not seen
 * before are played. Since filling runs asynchronously, the tests wait for a visible value or
 * status before they check that something is absent.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { BotDraft } from '#storybook/src/components/app/bot-setup/bot-draft.tsx';
import type { DraftChanges } from '#storybook/src/components/app/bot-setup/draft-values.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { press, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const screen = createAgent();
/**
 * The name must match exactly. "Name" itself would find two inputs here, the draft's and the one
 * outside it.
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * Steps follow the order of the keys, and the tests rely on that to know which field is filled
 * last.
 */
const fill = (id: string, values: Record<string, string>, live = true) => ({
  id,
  live,
  steps: Object.entries(values).map(([ref, value]) => ({
    ref,
    action: 'setValue',
    args: [value],
  })),
});

type DraftProps = { fills: ReturnType<typeof fill>[]; onSay: (text: string) => void };

/**
 * Keeps the changes in state across updates, and puts a second input labelled "Name" outside the
 * draft.
 */
function Draft({ fills, onSay }: DraftProps) {
  const [changes, setChanges] = useState<DraftChanges>({});
  return (
    <>
      <input aria-label="Name" data-testid="other" defaultValue="Elsewhere" />
      <BotDraft
        screen={screen}
        fills={fills}
        changes={changes}
        onChanges={setChanges}
        onSay={onSay}
      />
    </>
  );
}

test('Setup types into the draft alone, spares what the person wrote, and its change goes back', async () => {
  const said: string[] = [];
  const onSay = (text: string) => void said.push(text);
  const own = () =>
    page.getByRole('complementary', { name: 'Draft' }).getByRole('textbox', { name: 'Name' });
  // The lower-case "name" has to find the field "Name" all the same. Its text has 34 letters, and
  // the field takes 20.
  const first = fill('1', { name: 'Wren, the singing bird of the yard', Job: 'Sing' });
  const { update } = mount(<Draft fills={[first]} onSay={onSay} />);
  await expect.element(page.getByText('Setup is filling this in')).toBeVisible();
  await expect.element(field('Job')).toHaveValue('Sing');
  await expect.element(own()).toHaveValue('Wren, the singing bi');
  await expect.element(page.getByTestId('other')).toHaveValue('Elsewhere');
  // This status returns once filling has ended, so the missing Undo button below isn't merely
  // late. A first fill offers no undo.
  await expect.element(page.getByText('You can change any of it')).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^Undo/ })).not.toBeInTheDocument();

  // Typing here marks Tone as the person's, so the next fill has to skip it.
  await press(field('Tone'));
  await type('Dry');
  update(
    <Draft fills={[first, fill('2', { Job: 'Hum', Tone: 'Sweet', Face: 'fern' })]} onSay={onSay} />,
  );
  // Face is the last step, so Tone's turn has passed once this value stands.
  await expect.element(field('Face')).toHaveValue('fern');
  await expect.element(field('Tone')).toHaveValue('Dry');
  await press(page.getByRole('button', { name: "Undo Setup's change" }));
  // Undo goes back to the value before the last fill, not to an empty field.
  await expect.element(field('Job')).toHaveValue('Sing');
  await expect.element(field('Face')).toHaveValue('');

  await press(page.getByRole('button', { name: 'Save changes' }));
  // The message lists all four fields, even the untouched Name and the emptied Face.
  expect(said).toEqual([
    'Save what I changed in the draft:\nName: Wren, the singing bi\nJob: Sing\nTone: Dry\nFace: ',
  ]);
  await expect.element(page.getByRole('button', { name: 'Save changes' })).not.toBeInTheDocument();
});

test('undoing spares what was written since, and who writes while Setup does keeps its sentence', async () => {
  // At 64 letters this is typed in 18 frames, which leaves time to write in between.
  const job = 'Keep the list of films that we want to watch together in winter.';
  const first = fill('1', { Name: 'Wren', Job: 'Sing' });
  const { update } = mount(<Draft fills={[first]} onSay={() => {}} />);
  await expect.element(field('Job')).toHaveValue('Sing');
  await expect.element(page.getByText('You can change any of it')).toBeVisible();

  // The same once more is no change.
  const second = [first, fill('2', { Name: 'Wren', Job: 'Sing' })];
  update(<Draft fills={second} onSay={() => {}} />);
  // Tone comes before Job, so Tone is already filled when the person steps into Job.
  const third = [...second, fill('3', { Tone: 'Sweet', Job: job })];
  await expect.element(page.getByRole('button', { name: /^Undo/ })).not.toBeInTheDocument();
  update(<Draft fills={third} onSay={() => {}} />);
  // Waits until typing into Job has begun; the press then lands in the middle of it.
  await expect.element(field('Job')).not.toHaveValue('Sing');
  await press(field('Job'));
  await type('!');
  // Where the "!" lands depends on timing, so it is taken out before the sentence is compared.
  await expect
    .poll(() => (field('Job').element() as HTMLTextAreaElement).value.replace('!', ''))
    .toBe(job);

  await press(page.getByRole('button', { name: "Undo Setup's change" }));
  await expect.element(field('Tone')).toHaveValue('');
  // Job was written into by the person during the fill, so undo leaves it alone while Tone goes
  // back.
  expect((field('Job').element() as HTMLTextAreaElement).value).toContain('!');
});
