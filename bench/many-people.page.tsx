/*
 * Measures two views of a large server up to their paint: the member list with 1,000 people beside
 * one with 20, and typing into the dialog for a new room. The list is mounted afresh for each
 * timing, while the dialog is mounted once and keeps its field through all the letters. Typing is
 * measured first and its dialog unmounted before the lists are shown.
 */
import { type Figure, median } from '#bench/figure.ts';
import { painted, timePainted } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { MemberList } from '#storybook/src/components/app/people/member-list.tsx';
import { NewRoomDialog } from '#storybook/src/components/app/people/new-room-dialog.tsx';
import '#storybook/src/styles.css';
import { writeValue } from '#weftkit/core/foundation/forms/field-value.ts';

const ROUNDS = 10;
/**
 * Nine letters in ten rounds give 90 times. Apart from case, 11 of the 1,000 names hold the whole
 * word: 99 and 990 to 999.
 */
const WORD = 'person 99';

const people = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: `p${index}`,
    name: `Person ${index}`,
    initials: 'P',
    tint: 'oklch(0.65 0.085 200 / 0.3)',
    online: index % 3 === 0,
  }));

function timeList(count: number) {
  // The cards are made once, ahead of the timing, so the rounds of `timePainted` share them.
  const members = people(count).map((member) => ({ ...member, card: <p>{member.name}</p> }));
  return timePainted(() =>
    mount(
      <div style={{ display: 'flex', height: 800, width: 240 }}>
        <MemberList members={members} />
      </div>,
    ),
  );
}

async function timeLetters() {
  const rows = people(1_000).map((member) => ({ id: member.id, member }));
  const { unmount } = mount(
    <NewRoomDialog people={rows} bots={[]} onCreate={async () => {}} onClose={() => {}} />,
  );
  await painted();
  // Takes the first input of the whole document, so no other may stand before the dialog's.
  const field = document.querySelector('input');
  if (!field) throw new Error('No field to type into');
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Writes "p", "pe", "per" and so on. A new round goes from the whole word straight back to
    // "p", and that step is timed like the others.
    for (let length = 1; length <= WORD.length; length++) {
      const pressed = performance.now();
      writeValue(field, WORD.slice(0, length), { asUser: true });
      await painted();
      times.push(performance.now() - pressed);
    }
  }
  unmount();
  return { usual: median(times), longest: Math.max(...times) };
}

/** A server of 1,000 people beside one of 20. */
export default async function manyPeople(): Promise<Figure[]> {
  const letters = await timeLetters();
  return [
    {
      name: 'the member list of 1,000 people, painted, beside 20',
      ours: await timeList(1_000),
      bare: await timeList(20),
      unit: 'ms',
    },
    { name: 'a letter over them in "New chat", painted', ours: letters.usual, unit: 'ms' },
    { name: 'the letter that takes longest', ours: letters.longest, unit: 'ms' },
  ];
}
