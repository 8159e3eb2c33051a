/*
 * Measures choosing a person from a long list: opening it, stepping with the arrows and typing
 * letters. The kit's combobox is set beside a plain field that renders whatever it finds, and a
 * palette with commands written as children is timed for letters alone. Each round gets its people
 * from peopleOf, sends them through the three in turn and gathers the times, from which the
 * medians are taken at the end.
 */
import { type ReactNode, useState } from 'react';
import { type Figure, median } from '#bench/figure.ts';
import { painted, timed } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { peopleOf } from '#bench/people.ts';
import { focusField, typeWords } from '#bench/typing.ts';
import {
  Combobox,
  ComboboxContent,
  ComboboxInput,
  ComboboxItems,
  ComboboxList,
} from '#weftkit/bindings/combobox.tsx';
import { Command, CommandInput, CommandItem, CommandList } from '#weftkit/bindings/command.tsx';

const ROUNDS = 7;
const WORDS = ['grape', 'mary 7', 'zw'];
const TEAM = 500;
/**
 * A data URL, so the faces need no network and can't make a round slower by loading. The markup is
 * encoded because characters such as # and < may not stand bare in it.
 */
const FACE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><circle cx=".5" cy=".5" r=".5" fill="teal"/></svg>',
)}`;

type People = ReturnType<typeof peopleOf>;

const Person = ({ name }: { name: string }) => (
  <span style={{ display: 'flex', gap: 8, padding: 4 }}>
    <img src={FACE} alt="" width={24} height={24} />
    {name}
  </span>
);

/**
 * The number of people must be a multiple of TEAM. Array.from cuts a fraction off the length, so a
 * last team that isn't full would be left out. 10,000 people make 20 teams.
 */
const teamsOf = (people: People) =>
  Array.from({ length: people.length / TEAM }, (_, team) => ({
    type: 'group' as const,
    label: `Team ${team}`,
    items: people.slice(team * TEAM, (team + 1) * TEAM),
  }));

const kitPicker = (people: People) => (
  <Combobox items={teamsOf(people)}>
    <ComboboxInput />
    <ComboboxContent style={{ width: 400 }}>
      <ComboboxList style={{ height: 400, overflow: 'auto' }}>
        {({ items }) => (
          <ComboboxItems items={items}>{({ label }) => <Person name={label} />}</ComboboxItems>
        )}
      </ComboboxList>
    </ComboboxContent>
  </Combobox>
);

/** The least that somebody without the kit would write: a field that filters, and all that is left. */
function PlainPicker({ people }: { people: People }) {
  const [open, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  // Just the label is put in lower case, so the words typed must be in lower case already, as
  // WORDS are. An empty query finds everybody.
  const found = people.filter(({ label }) => label.toLowerCase().includes(query));
  return (
    <>
      <input
        value={query}
        onClick={() => setOpen(true)}
        onChange={(e) => setQuery(e.target.value)}
      />
      {open && (
        <div style={{ width: 400, height: 400, overflow: 'auto' }}>
          {found.map(({ value, label }) => (
            <Person key={value} name={label} />
          ))}
        </div>
      )}
    </>
  );
}

/**
 * It has to bubble, since React listens at the root, and to be cancelable, so that a handler can
 * prevent the default.
 */
const pressKey = (field: Element, key: string) =>
  field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

/**
 * Opens the list, walks it with the arrows if it has keys, and types last, because typing changes
 * what is listed. Without keys, steps and jumps stay empty.
 */
async function pick(content: ReactNode, hasKeys: boolean) {
  const { container, unmount } = mount(content);
  const field = focusField(container);
  const open = await timed(() => field.click());
  const steps: number[] = [];
  const jumps: number[] = [];
  if (hasKeys) {
    // Goes to the first person untimed, and waits for the paint so that this work isn't counted in
    // the jump. ArrowUp from there is the timed way round to the last, and the next ArrowDown
    // leads back to the first, where the steps begin.
    pressKey(field, 'ArrowDown');
    await painted();
    jumps.push(await timed(() => pressKey(field, 'ArrowUp')));
    pressKey(field, 'ArrowDown');
    await painted();
    for (let step = 0; step < 20; step++) {
      steps.push(await timed(() => pressKey(field, 'ArrowDown')));
    }
  }
  const letters = await typeWords(field, WORDS);
  unmount();
  return { open: [open], steps, jumps, letters };
}

/** Commands that are written as children, as a screen writes them. */
async function typeOverChildren(people: People) {
  const { container, unmount } = mount(
    <Command>
      <CommandInput />
      <CommandList style={{ height: 400, overflow: 'auto' }}>
        {people.slice(0, 1000).map(({ value, label }) => (
          <CommandItem key={value} value={value}>
            <Person name={label} />
          </CommandItem>
        ))}
      </CommandList>
    </Command>,
  );
  // Waits until the 1,000 commands are painted, so that mounting them isn't counted in the first
  // letter.
  await painted();
  const times = await typeWords(focusField(container), WORDS);
  unmount();
  return times;
}

/** A person has 50 ms before they feel that they wait. */
export default async function choosePerson(): Promise<Figure[]> {
  const ours = {
    open: [] as number[],
    steps: [] as number[],
    jumps: [] as number[],
    letters: [] as number[],
  };
  // A deep copy gives the plain side arrays of its own. A shallow one would share them, and the
  // times of both would mix.
  const bare = structuredClone(ours);
  const children: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const people = peopleOf(round);
    const times = {
      ours: await pick(kitPicker(people), true),
      bare: await pick(<PlainPicker people={people} />, false),
      children: await typeOverChildren(people),
    };
    // The first round warms up.
    if (!round) continue;
    // Seven rounds bring 7 openings, 7 jumps and 140 steps. The plain side adds nothing to steps
    // and jumps, which is why those figures have no bare value.
    for (const name of ['open', 'steps', 'jumps', 'letters'] as const) {
      ours[name].push(...times.ours[name]);
      bare[name].push(...times.bare[name]);
    }
    children.push(...times.children);
  }
  return [
    {
      name: 'open a combobox of 10,000 people',
      ours: median(ours.open),
      bare: median(bare.open),
      unit: 'ms',
    },
    {
      name: 'a letter over them',
      ours: median(ours.letters),
      bare: median(bare.letters),
      unit: 'ms',
    },
    { name: 'a step of a held arrow', ours: median(ours.steps), unit: 'ms' },
    { name: 'from the first one up to the last', ours: median(ours.jumps), unit: 'ms' },
    {
      name: 'a letter in a palette of 1,000 commands written as children',
      ours: median(children),
      unit: 'ms',
    },
  ];
}
