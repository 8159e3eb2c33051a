import { type ReactNode, useState } from 'react';
import { type Figure, median } from '#bench/figure.ts';
import { mount } from '#bench/mount.ts';
import { peopleOf } from '#bench/people.ts';
import { focusField, typeWords } from '#bench/typing.ts';
import { Command, CommandInput, CommandList } from '#weftkit/bindings/command.tsx';

const ROUNDS = 10;
const DRAWN = 50;
const WORDS = ['grape', 'angstrom', 'mary 77', 'zw'];
type People = ReturnType<typeof peopleOf>;

/** The least that somebody without the kit would write: no ranking, no marks, no keyboard. */
function PlainFinder({ people }: { people: People }) {
  const [query, setQuery] = useState('');
  const found = people.filter(({ label }) => label.toLowerCase().includes(query));
  return (
    <>
      <input value={query} onChange={(event) => setQuery(event.target.value)} />
      {found.slice(0, DRAWN).map(({ value, label }) => (
        <div key={value}>{label}</div>
      ))}
    </>
  );
}

async function timeLetters(content: ReactNode) {
  const { container, unmount } = mount(content);
  const times = await typeWords(focusField(container), WORDS);
  unmount();
  return times;
}

/** A letter has 50 ms before a person feels that they wait for it. */
export default async function findOptions(): Promise<Figure[]> {
  const ours: number[][] = [];
  const bare: number[][] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const people = peopleOf(round);
    const finder = (
      <Command items={people}>
        <CommandInput />
        <CommandList style={{ height: 500, overflow: 'auto' }} />
      </Command>
    );
    const times = {
      ours: await timeLetters(finder),
      bare: await timeLetters(<PlainFinder people={people} />),
    };
    // The first round warms up.
    if (!round) continue;
    ours.push(times.ours);
    bare.push(times.bare);
  }
  /** Each letter by its median, for a busy machine may strike any of them. */
  const letters = (rounds: number[][]) =>
    (rounds[0] ?? []).map((_, letter) => median(rounds.map((times) => times[letter] ?? 0)));
  const slowest = (rounds: number[][]) => Math.max(...letters(rounds));
  return [
    {
      name: 'a letter in a palette of 10,000 commands given as data, painted',
      ours: median(ours.flat()),
      bare: median(bare.flat()),
      unit: 'ms',
    },
    { name: 'the letter that takes longest', ours: slowest(ours), bare: slowest(bare), unit: 'ms' },
  ];
}
