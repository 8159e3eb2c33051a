/*
 * Times how long 100 copies of a kit control take to mount beside a simpler counterpart. An entry
 * of `controls` pairs a function that gives the kit's elements with a component for the other
 * side, and the bench hands both in turn to `timeForm`, which mounts them in a fresh form, stops
 * the clock and clears up. The medians of these times become the figures. The checkbox entry also
 * counts calls in a module variable, which the bench turns into a figure once all rounds are over.
 */
import { type ReactNode, useId } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { type Bench, type Figure, median } from '#bench/figure.ts';
import { Button } from '#weftkit/bindings/button.tsx';
import { Checkbox } from '#weftkit/bindings/checkbox.tsx';
import { Field, FieldDescription, FieldError, FieldLabel } from '#weftkit/bindings/field.tsx';
import { Input } from '#weftkit/bindings/input.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#weftkit/bindings/menu.tsx';
import { Radio, RadioGroup } from '#weftkit/bindings/radio.tsx';
import {
  Slider,
  SliderControl,
  SliderIndicator,
  SliderThumb,
  SliderTrack,
} from '#weftkit/bindings/slider.tsx';

/** With fewer, the first ones count, before the engine has compiled our side. */
const ROUNDS = 120;
/**
 * Serve as React keys and field names, so they must differ. Their number also divides the count of
 * renders at the end.
 */
const settings = Array.from({ length: 100 }, (_, index) => `Setting ${index}`);
const choices = ['all', 'mentions', 'nothing'];

/**
 * Grows over all rounds and is not reset, so the division at the end fits one run of the bench per
 * page load.
 */
let renders = 0;

/** What people write with the kit, and what they would write in plain HTML. */
const controls: { name: string; ours: (name: string) => ReactNode; bare: typeof PlainField }[] = [
  {
    name: 'text fields with a label and an error',
    ours: (name) => (
      <Field name={name}>
        <FieldLabel>{name}</FieldLabel>
        <Input />
        <FieldError />
      </Field>
    ),
    bare: PlainField,
  },
  {
    name: 'checkboxes with a label, a description and an error',
    ours: (name) => (
      <Field name={name}>
        <FieldLabel>{name}</FieldLabel>
        <Checkbox>
          {() => {
            renders++;
            return null;
          }}
        </Checkbox>
        <FieldDescription>What it does</FieldDescription>
        <FieldError />
      </Field>
    ),
    bare: PlainCheckbox,
  },
  {
    name: 'sliders',
    ours: (name) => (
      <Slider name={name}>
        <SliderControl>
          <SliderTrack>
            <SliderIndicator />
            <SliderThumb aria-label={name} />
          </SliderTrack>
        </SliderControl>
      </Slider>
    ),
    bare: ({ name }) => <input type="range" name={name} aria-label={name} />,
  },
  {
    name: 'groups of three radio buttons',
    ours: (name) => (
      <RadioGroup name={name} aria-label={name}>
        {choices.map((choice) => (
          <Radio key={choice} value={choice} aria-label={choice} />
        ))}
      </RadioGroup>
    ),
    bare: ({ name }) => (
      <fieldset aria-label={name}>
        {choices.map((choice) => (
          <input key={choice} type="radio" name={name} value={choice} aria-label={choice} />
        ))}
      </fieldset>
    ),
  },
  {
    name: 'closed menus, beside two of our buttons each',
    ours: () => (
      <Menu>
        <MenuTrigger>More</MenuTrigger>
        <MenuContent>
          <MenuItem>Rename</MenuItem>
        </MenuContent>
      </Menu>
    ),
    // Takes no name and draws the kit's own buttons, so this pair shows what a closed menu costs
    // beside two buttons, not beside plain HTML.
    bare: () => (
      <>
        <Button>More</Button>
        <Button>Less</Button>
      </>
    ),
  },
];

function PlainField({ name }: { readonly name: string }) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id}>{name}</label>
      <input id={id} name={name} />
    </div>
  );
}

function PlainCheckbox({ name }: { readonly name: string }) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id}>{name}</label>
      <input type="checkbox" id={id} name={name} aria-describedby={`${id}-about`} />
      <p id={`${id}-about`}>What it does</p>
    </div>
  );
}

/** Until everything has its place, and everything that follows a mount is done. */
async function timeForm(content: (name: string) => ReactNode) {
  const container = document.createElement('form');
  document.body.append(container);
  const root = createRoot(container);
  // The elements are made before the clock starts, while the components in them run inside the
  // timed render.
  const page = settings.map((name) => <div key={name}>{content(name)}</div>);
  const begun = performance.now();
  // Without `flushSync` React would just schedule the render, and the clock could stop before it
  // happened.
  flushSync(() => root.render(page));
  // Lets microtasks queued by the mount run. The empty `flushSync` after it makes React carry out
  // the synchronous updates they may have asked for.
  await Promise.resolve();
  flushSync(() => {});
  // Reading a box forces the browser to lay the form out, so layout counts in the time.
  container.getBoundingClientRect();
  const took = performance.now() - begun;
  flushSync(() => root.unmount());
  container.remove();
  // Gives tasks that are already waiting a turn, so that they don't fall into the next timing.
  await new Promise((done) => setTimeout(done));
  return took;
}

const bench: Bench = async () => {
  const figures: Figure[] = [];
  // Renamed with a capital, since JSX takes a lowercase tag for an HTML element.
  for (const { name, ours, bare: Bare } of controls) {
    const times = { ours: [] as number[], bare: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeForm(ours));
      times.bare.push(await timeForm((setting) => <Bare name={setting} />));
    }
    figures.push({
      name: `mount 100 ${name}`,
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
    });
  }
  // 120 rounds of 100 checkboxes make 12,000 mounts, so 24,000 counted calls would give 2.
  figures.push({
    name: 'renders of each checkbox until its page stands still',
    ours: renders / settings.length / ROUNDS,
    bare: 1,
    unit: 'renders',
  });
  return figures;
};

export default bench;
