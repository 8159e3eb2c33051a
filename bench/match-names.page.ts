import { type Figure, median } from '#bench/figure.ts';
import { peopleOf } from '#bench/people.ts';
import { matchRanges } from '#weftkit/core/foundation/text/match.ts';

const ROUNDS = 40;
/** Texts as the backend's answers bring them. Each round has new ones, for folding keeps them. */
const namesOf = (round: number): string[] =>
  JSON.parse(JSON.stringify(peopleOf(round).map(({ label }) => label)));

/** What one keystroke costs a list of 10,000 names, a third of them accented. A frame has 16.7 ms. */
export default function matchNames(): Figure[] {
  const times = { first: [] as number[], next: [] as number[], bare: [] as number[] };
  let found = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const names = namesOf(round);
    const measure = (into: number[], match: (name: string) => number) => {
      const begun = performance.now();
      for (const name of names) found += match(name);
      into.push(performance.now() - begun);
    };
    measure(times.first, (name) => matchRanges(name, 'angs', 'fuzzy').length);
    measure(times.next, (name) => matchRanges(name, 'angst', 'fuzzy').length);
    measure(times.bare, (name) => name.toLowerCase().indexOf('angst'));
  }
  if (!found) throw new Error('No name matched');
  const bare = median(times.bare);
  return [
    { name: 'first keystroke over 10,000 names', ours: median(times.first), bare, unit: 'ms' },
    { name: 'next keystroke', ours: median(times.next), bare, unit: 'ms' },
  ];
}
